#include "misc/src/qxException.h"

#include "misc/src/NumberText.h"

#include <algorithm>
#include <string>

namespace misc {
namespace {

template<class T> std::uint32_t GetRangeKind(T min, T max, T value) {
    if (min > value) return qxBaseRangeException::BelowMin;
    return value > max ? qxBaseRangeException::AboveMax : qxBaseRangeException::OutOfRange;
}

struct MathKind {
    const char* prefix;
    std::uint32_t code;
};
constexpr MathKind MathKinds[] = {
    {"Division by zero: ", 7101},
    {"Matrix not square: ", 7110},
    {"Incompatible vectors: ", 7103},
    {"Incompatible matrices: ", 7104},
    {"Matrix and vector are incompatible: ", 7105},
    {"Matrix creation parameters are invalid: ", 7111},
    {"Vector creation parameters are invalid: ", 7112},
    {"Determinant is zero, cannot find matrix inverse: ", 7113},
    {"Incompatible pair of matrices for this operation: ", 7109},
    {"Undefined MATH EXCEPTION TYPE!!! Please review qxMathException: ", 7100},
};

const MathKind& GetMathKind(std::uint32_t kind) {
    return MathKinds[std::min<std::size_t>(kind, std::size(MathKinds) - 1)];
}

} // namespace

void ThrowNullPointer() {
    throw qxException(0, "Accessing QX_NULL pointer");
}

qxException::qxException(std::uint32_t code, const qxstring& message, const qxException* inner)
    : mMessage(message), mCode(code) {
    if (!inner) return;
    mInner.push_back({inner->mCode, inner->mMessage});
    mInner.insert(mInner.end(), inner->mInner.begin(), inner->mInner.end());
}

void qxException::Raise() const {
    throw qxException(*this);
}

qxAutoPointer<qxException> qxException::Clone() const {
    return qxAutoPointer<qxException>(new qxException(*this));
}

bool qxException::HasErrorCode(std::uint32_t code) const {
    return mCode == code || std::any_of(mInner.begin(), mInner.end(),
                                        [code](const auto& record) { return record.code == code; });
}

qxstring qxException::GetFullMessage() const {
    std::u16string text = mMessage.Text();
    for (std::size_t i = 0; i < mInner.size(); ++i)
        text += u":\n" + std::u16string(i, u' ') + mInner[i].message.Text();
    return text;
}

template<class T>
qxIdxRangeException<T>::qxIdxRangeException(T maxIndex, T givenIndex)
    : qxRaisable<qxIdxRangeException>(
          0, qxstring("Index out of bounds. Max index accepted: " + std::to_string(maxIndex) +
                      ", index given: " + std::to_string(givenIndex) + ".")),
      mMaxIndex(maxIndex), mGivenIndex(givenIndex) {}

qxBaseRangeException::qxBaseRangeException(std::uint32_t kind)
    : qxRaisable(0, "Unknown error."), mKind(kind) {}

template<class T>
qxRangeException<T>::qxRangeException(T min, T max, T value, std::uint16_t precision)
    : qxRaisable<qxRangeException, qxBaseRangeException>(GetRangeKind(min, max, value)), mMin(min), mMax(max),
      mValue(value) {
    const qxstring given = "Given value (" + ToString(value, precision);
    const qxstring least = ToString(min, precision), most = ToString(max, precision);
    if (this->GetKind() == qxBaseRangeException::BelowMin)
        this->SetMessage(given + ") is less than allowed min value (" + least + ")");
    else if (this->GetKind() == qxBaseRangeException::AboveMax)
        this->SetMessage(given + ") is greater than allowed max value (" + most + ")");
    else
        this->SetMessage(given + ") is out of range (" + least + " , " + most + ")");
}

qxMathException::qxMathException(const qxstring& detail, std::uint32_t kind)
    : qxRaisable(GetMathKind(kind).code, qxstring(GetMathKind(kind).prefix) + detail), mKind(kind) {}

qxMemoryException::qxMemoryException(const qxstring& message, std::uint32_t kind, std::uint64_t address,
                                     std::uint64_t size)
    : qxRaisable(0, message), mKind(kind), mAddress(address), mSize(size) {}

qxMemoryException qxMemoryException::OfAllocation(std::uint64_t size) {
    return {qxstring("Allocation of " + std::to_string(size) + " bytes failed."), Allocation, 0, size};
}

qxMemoryException qxMemoryException::OfDeallocation(std::uint64_t address) {
    return {qxstring("Deallocation of memory at address " + std::to_string(address) + " failed."),
            Deallocation, address, 0};
}

template class qxIdxRangeException<std::uint64_t>;
template class qxRangeException<float>;
template class qxRangeException<double>;

} // namespace misc
