#pragma once
#include <atomic>
#include <cstdint>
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

struct ReferenceBlock {
    explicit ReferenceBlock(deleterBase* d) : deleter(d) {}
    std::atomic<std::uint32_t> count{1};
    std::atomic<bool> owns{true};
    deleterBase* deleter;
};

} // namespace detail_

// The counted pointer through which everything is held and shared. Copies may be made, assigned and destroyed
// by several threads at once; one variable may not be assigned by two. The deleter knows the type that the
// pointer was made from, so copying and destroying work where T is only declared. Never make two of them from
// one raw pointer.
template<class T> class qxAutoPointer {
public:
    qxAutoPointer() noexcept = default;
    qxAutoPointer(std::nullptr_t) noexcept {}
    template<class U>
    requires std::is_convertible_v<U*, T*>
    explicit qxAutoPointer(U* fresh) {
        if (!fresh) return;
        struct Guard {
            U* object;
            detail_::deleterBase* deleter = nullptr;
            ~Guard() {
                if (deleter)
                    delete deleter;
                else if (object)
                    delete object;
            }
        } guard{fresh};
        guard.deleter = new detail_::pointerDeleter<U>(fresh);
        mBlock = new detail_::ReferenceBlock(guard.deleter);
        mObject = fresh;
        guard.deleter = nullptr;
        guard.object = nullptr;
    }
    qxAutoPointer(const qxAutoPointer& other) noexcept : mBlock(other.mBlock), mObject(other.mObject) {
        Share();
    }
    template<class U>
    requires std::is_convertible_v<U*, T*> qxAutoPointer(const qxAutoPointer<U>& other)
    noexcept : mBlock(other.mBlock), mObject(other.mObject) { Share(); }
    qxAutoPointer(qxAutoPointer&& other) noexcept
        : mBlock(std::exchange(other.mBlock, nullptr)), mObject(std::exchange(other.mObject, nullptr)) {}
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
    std::uint32_t UseCount() const noexcept { return mBlock ? mBlock->count.load() : 0; }
    void Swap(qxAutoPointer& other) noexcept {
        std::swap(mBlock, other.mBlock);
        std::swap(mObject, other.mObject);
    }
    // The object survives the last pointer; the caller takes charge of it.
    T* ReleaseOwnership() {
        T* object = Checked();
        mBlock->owns = false;
        return object;
    }

    template<class U> bool operator==(const qxAutoPointer<U>& other) const noexcept {
        return mObject == other.Get();
    }
    bool operator==(std::nullptr_t) const noexcept { return !mBlock; }

private:
    template<class> friend class qxAutoPointer;

    T* Checked() const {
        if (!mBlock) ThrowNullPointer();
        return mObject;
    }
    void Share() noexcept {
        if (mBlock) mBlock->count.fetch_add(1, std::memory_order_relaxed);
    }
    void Release() noexcept {
        if (!mBlock || mBlock->count.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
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
    qxAutoPointer<T> pointer(&object);
    pointer.ReleaseOwnership();
    return pointer;
}

} // namespace misc
using misc::qxAutoPointer;
