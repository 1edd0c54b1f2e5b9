#pragma once
#include "misc/src/Atomics.h"

#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>

namespace misc {

[[noreturn]] void ThrowNullPointer();

namespace detail_ {

class deleterBase {
public:
    virtual ~deleterBase() = default;
    virtual void Delete() = 0;
};

template<class T> class pointerDeleter final : public deleterBase {
public:
    explicit pointerDeleter(T* object) : mObject(object) {}
    void Delete() override { delete mObject; }

private:
    T* mObject;
};

// What all pointers to one object share. The words are changed by the atomic operations only.
struct ReferenceBlock {
    std::uint32_t count = 1;
    std::uint32_t owns = 1;
    deleterBase* deleter = nullptr;
};

template<class U, class T>
concept PointsTo = std::is_convertible_v<U*, T*>;

} // namespace detail_

// The counted pointer through which everything is held and shared. Copies may be made, assigned and destroyed
// by several threads at once; one variable may not be assigned by two. The deleter knows the type that the
// pointer was made from, so copying and destroying work where T is only declared. Never make two of them from
// one raw pointer.
template<class T> class qxAutoPointer {
public:
    qxAutoPointer() noexcept = default;
    qxAutoPointer(std::nullptr_t) noexcept {}
    // A failed allocation destroys the object.
    template<detail_::PointsTo<T> U> explicit qxAutoPointer(U* fresh) {
        if (!fresh) return;
        std::unique_ptr<U> object(fresh);
        auto deleter = std::make_unique<detail_::pointerDeleter<U>>(fresh);
        mBlock = new detail_::ReferenceBlock{.deleter = deleter.get()};
        mObject = object.release();
        deleter.release();
    }
    qxAutoPointer(const qxAutoPointer& other) noexcept : mObject(other.mObject) { AssignBlock(other.mBlock); }
    template<detail_::PointsTo<T> U>
    qxAutoPointer(const qxAutoPointer<U>& other) noexcept : mObject(other.mObject) {
        AssignBlock(other.mBlock);
    }
    // A share of the same object under another type, for casts; empty when the object is null.
    template<class U> qxAutoPointer(const qxAutoPointer<U>& other, T* object) noexcept : mObject(object) {
        if (object) AssignBlock(other.mBlock);
    }
    qxAutoPointer(qxAutoPointer&& other) noexcept { Swap(other); }
    // The new share is taken before the old one is given up: the old object may hold the source.
    qxAutoPointer& operator=(qxAutoPointer other) noexcept {
        Swap(other);
        return *this;
    }
    ~qxAutoPointer() { Release(); }

    T* operator->() const { return Checked(); }
    std::add_lvalue_reference_t<T> operator*() const { return *Checked(); }
    T* Get() const noexcept { return mObject; }
    explicit operator bool() const noexcept { return mBlock != nullptr; }
    std::uint32_t UseCount() const noexcept { return mBlock ? AtomicAdd32(mBlock->count, 0) : 0; }
    void Swap(qxAutoPointer& other) noexcept {
        std::swap(mBlock, other.mBlock);
        std::swap(mObject, other.mObject);
    }
    // The object survives the last pointer; the caller takes charge of it.
    T* ReleaseOwnership() {
        T* object = Checked();
        AtomicExchange32(mBlock->owns, 0);
        return object;
    }

    template<class U> bool operator==(const qxAutoPointer<U>& other) const noexcept {
        return mObject == other.Get();
    }
    bool operator==(std::nullptr_t) const noexcept { return !mBlock; }

private:
    template<class> friend class qxAutoPointer;
    template<class U> friend qxAutoPointer<U> WrapUnowned(U&);

    T* Checked() const {
        if (!mBlock) ThrowNullPointer();
        return mObject;
    }
    void AssignBlock(detail_::ReferenceBlock* block) noexcept {
        mBlock = block;
        if (mBlock) AtomicIncrement32(mBlock->count);
    }
    void Release() noexcept {
        if (!mBlock || AtomicDecrement32(mBlock->count) != 0) return;
        if (mBlock->owns) mBlock->deleter->Delete();
        delete mBlock->deleter;
        delete mBlock;
    }

    detail_::ReferenceBlock* mBlock = nullptr;
    T* mObject = nullptr;
};

template<class T, class... Arguments> qxAutoPointer<T> MakeAuto(Arguments&&... arguments) {
    return qxAutoPointer<T>(new T(std::forward<Arguments>(arguments)...));
}

// For callers that need a pointer to an object that somebody else owns and keeps alive.
template<class T> qxAutoPointer<T> WrapUnowned(T& object) {
    qxAutoPointer<T> pointer;
    pointer.mBlock = new detail_::ReferenceBlock{.owns = 0};
    pointer.mObject = &object;
    return pointer;
}

} // namespace misc
using misc::qxAutoPointer;
