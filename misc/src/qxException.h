#pragma once
#include "misc/src/qxAutoPointer.h"
#include "misc/src/qxstring.h"

#include <vector>

namespace misc {

struct qxExceptionRecord {
    std::uint32_t code = 0;
    qxstring message;
    bool operator==(const qxExceptionRecord&) const = default;
};

// Base of every error that the library reports: a text, a code, and the causes, nearest first.
class qxException {
public:
    qxException(std::uint32_t code, const qxstring& message, const qxException* inner = nullptr);
    virtual ~qxException() = default;
    [[noreturn]] virtual void Raise() const;
    virtual qxAutoPointer<qxException> Clone() const;

    const qxstring& GetMessage() const { return mMessage; }
    void SetMessage(const qxstring& message) { mMessage = message; }
    std::uint32_t GetErrorCode() const { return mCode; }
    void SetErrorCode(std::uint32_t code) { mCode = code; }
    // The own code or that of any cause.
    bool HasErrorCode(std::uint32_t code) const;
    std::vector<qxExceptionRecord>& GetInnerExceptions() { return mInner; }
    const std::vector<qxExceptionRecord>& GetInnerExceptions() const { return mInner; }
    // The message and its causes, a line each.
    qxstring GetFullMessage() const;
    bool operator==(const qxException& other) const {
        return mMessage == other.mMessage && mCode == other.mCode && mInner == other.mInner;
    }

private:
    qxstring mMessage;
    std::uint32_t mCode;
    std::vector<qxExceptionRecord> mInner;
};

// Gives an exception class its own Raise and Clone: class E : public qxRaisable<E, qxException>.
template<class Derived, class Base = qxException> class qxRaisable : public Base {
public:
    using Base::Base;
    [[noreturn]] void Raise() const override { throw static_cast<const Derived&>(*this); }
    qxAutoPointer<qxException> Clone() const override {
        return qxAutoPointer<qxException>(new Derived(static_cast<const Derived&>(*this)));
    }
};

template<class T> class qxIdxRangeException : public qxRaisable<qxIdxRangeException<T>> {
public:
    qxIdxRangeException(T maxIndex, T givenIndex);
    T GetMaxIndex() const { return mMaxIndex; }
    T GetGivenIndex() const { return mGivenIndex; }

private:
    T mMaxIndex, mGivenIndex;
};

class qxBaseRangeException : public qxRaisable<qxBaseRangeException> {
public:
    enum Kind : std::uint32_t { AboveMax = 0, BelowMin = 1, OutOfRange = 2 };
    explicit qxBaseRangeException(std::uint32_t kind);
    std::uint32_t GetKind() const { return mKind; }

private:
    std::uint32_t mKind;
};

template<class T> class qxRangeException : public qxRaisable<qxRangeException<T>, qxBaseRangeException> {
public:
    // The precision is the number of decimals in the message; 0 stands for six.
    qxRangeException(T min, T max, T value, std::uint16_t precision);
    T GetMin() const { return mMin; }
    T GetMax() const { return mMax; }
    T GetValue() const { return mValue; }

private:
    T mMin, mMax, mValue;
};

class qxMathException final : public qxRaisable<qxMathException> {
public:
    enum Kind : std::uint32_t {
        DivisionByZero,
        MatrixNotSquare,
        IncompatibleVectors,
        IncompatibleMatrices,
        IncompatibleMatrixAndVector,
        InvalidMatrixParameters,
        InvalidVectorParameters,
        ZeroDeterminant,
        IncompatibleMatrixPair
    };
    qxMathException(const qxstring& detail, std::uint32_t kind);
    std::uint32_t GetKind() const { return mKind; }

private:
    std::uint32_t mKind;
};

class qxMemoryException : public qxRaisable<qxMemoryException> {
public:
    enum Kind : std::uint32_t { Allocation = 0, Deallocation = 1 };
    static qxMemoryException OfAllocation(std::uint64_t size);
    static qxMemoryException OfDeallocation(std::uint64_t address);
    std::uint32_t GetKind() const { return mKind; }
    std::uint64_t GetAddress() const { return mAddress; }
    std::uint64_t GetSize() const { return mSize; }

private:
    qxMemoryException(const qxstring& message, std::uint32_t kind, std::uint64_t address, std::uint64_t size);

    std::uint32_t mKind;
    std::uint64_t mAddress, mSize;
};

extern template class qxIdxRangeException<std::uint64_t>;
extern template class qxRangeException<float>;
extern template class qxRangeException<double>;

} // namespace misc
using misc::qxException;
using misc::qxIdxRangeException;
using misc::qxMathException;
using misc::qxRangeException;
