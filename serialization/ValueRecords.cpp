/*
 * Streams the small values that larger records are made of: attributes, arrays, flags, axis
 * frames, knot vectors and matrices. Writer and reader of each stand side by side and must agree
 * on the order, as apart from the attributes nothing in the stream marks a field. Attributes carry
 * a key and a width, which lets a reader step over keys it doesn't know. Knots and matrices are
 * gathered in a vector first and given their final size when all values have arrived.
 */
#include "misc/src/qxmiscException.h"
#include "serialization/StreamCounts.h"
#include "serialization/qxBICadcamTypes2.h"
#include "serialization/qxBOCadcamTypes.h"

#include <algorithm>

namespace cadcam {
namespace {

using Key = qxTPAttributes::Key;

// The streams can't seek, and a damaged width may be any number.
void Skip(misc::qxBinInputStream& stream, std::uint64_t width) {
    char block[4096];
    // A width of 10000 takes blocks of 4096, 4096 and 1808 bytes. Read reports in delivered how
    // much came, and a short block throws, so a huge width ends with the stream.
    while (width > 0) {
        const std::size_t wanted = std::min<std::uint64_t>(width, sizeof block);
        std::size_t delivered = wanted;
        stream.Read(block, delivered);
        if (delivered < wanted) throw qxmiscException(qxmiscException::EndOfLogStream);
        width -= wanted;
    }
}

// The caller writes the number of entries first, so GetCount must agree with the attributes that
// HasAttribute finds here.
void WriteAttributeEntries(misc::qxBOBasicTypes& writer, const qxTPAttributes& attributes) {
    qxTPAttributes::ForEachKey([&]<Key K>() {
        if (!attributes.HasAttribute<K>()) return;
        const auto& value = attributes.GetAttribute<K>();
        writer.Write(std::int32_t(K));
        // Not needed for a key that the reader knows; it is there for readers that have to skip
        // the value.
        writer.WriteSize(sizeof value);
        writer.Write(value);
    });
}

// Keys ascend. One that doesn't, or that nobody knows, is passed over, and so is everything behind an unknown
// higher one.
void ReadAttributeEntries(misc::qxBinInputStream& stream, misc::qxBIBasicTypes& reader,
                          qxTPAttributes& attributes, std::uint64_t count) {
    std::int32_t highest = qxTPAttributes::NO_ATTRIBUTE;
    for (; count > 0; --count) {
        std::int32_t key;
        reader.Read(key);
        const std::uint64_t width = reader.ReadSize();
        // Suppose ATTRIBUTES_END were 10 and the keys came as 3, 2, 12, 5. Then 3 is set, 2 is
        // skipped as it doesn't ascend, 12 is skipped as unknown but raises highest to 12, and so
        // 5 is skipped too.
        if (key <= highest || key >= qxTPAttributes::ATTRIBUTES_END) {
            Skip(stream, width);
        } else {
            // The key is known only at run time, the type of its value only at compile time.
            // Trying each K joins the two, and at most one matches.
            qxTPAttributes::ForEachKey([&]<Key K>() {
                if (K != key) return;
                qxTPAttributes::Type<K> value;
                reader.Read(value);
                attributes.SetAttribute<K>(value);
            });
        }
        highest = std::max(highest, key);
    }
}

} // namespace

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxTPAttributes& attributes) {
    mWriter.WriteSize(attributes.GetCount());
    WriteAttributeEntries(mWriter, attributes);
    return mStream;
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxTPAttributes& attributes) {
    const bool hasAttributes = mVersion >= 280;
    // Older streams have nothing here, not even a count, and the attributes stay as they are.
    if (hasAttributes) ReadAttributeEntries(mStream, mReader, attributes, mReader.ReadSize());
    return mStream;
}

// No count is written: N is part of the type, so the reader must ask for the same size.
template<std::size_t N>
qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const std::array<double, N>& values) {
    for (const double value : values) mWriter.Write(value);
    return mStream;
}

template<std::size_t N> qxBICadcamTypes::Stream& qxBICadcamTypes::operator>>(std::array<double, N>& values) {
    for (double& value : values) mReader.Read(value);
    return mStream;
}

namespace {
// Where the flags of a record of four stand in the stream.
constexpr std::size_t FlagOrder[] = {2, 0, 3, 1};
} // namespace

// Flags a, b, c, d go out as c, a, d, b. The reader walks through the same table and stores its
// first value in flags[2], which restores the order.
qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const std::array<bool, 4>& flags) {
    for (const std::size_t flag : FlagOrder) mWriter.Write(flags[flag]);
    return mStream;
}

qxBICadcamTypes::Stream& qxBICadcamTypes::operator>>(std::array<bool, 4>& flags) {
    for (const std::size_t flag : FlagOrder) mReader.Read(flags[flag]);
    return mStream;
}

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxAxisFrame& frame) {
    mHelper.WritePoint(frame.GetOrigin());
    mHelper.WritePoint(frame.GetXAxis());
    mHelper.WritePoint(frame.GetYAxis());
    return mHelper.WritePoint(frame.GetZAxis());
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxAxisFrame& frame) {
    qxTPoint3d<double> origin, x, y, z;
    // All four points are read before the frame is touched, in the order in which they are written
    // above.
    for (auto* const point : {&origin, &x, &y, &z}) mHelper >> *point;
    frame = {origin, x, y, z};
    return mStream;
}

// Both counts precede both vectors, as the reader needs the two of them before the first knot.
qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxUVKnotVectors& knots) {
    mWriter.WriteSize(knots.GetUCount());
    mWriter.WriteSize(knots.GetVCount());
    for (const double knot : knots.GetUVector()) mWriter.Write(knot);
    for (const double knot : knots.GetVVector()) mWriter.Write(knot);
    return mStream;
}

// Here and below, memory is taken for what has come, not for what the counts promise.
qxBICadcamTypes::Stream& qxBICadcamTypes::operator>>(qxUVKnotVectors& knots) {
    const std::size_t uCount = ReadCount(mReader, mStream), vCount = ReadCount(mReader, mStream);
    // The comparisons give sizes of 0 or 1, so a zero count is refused before any knot is read and
    // a large one costs no memory yet.
    qxUVKnotVectors read(uCount > 0, vCount > 0); // a missing direction throws
    // Holds both directions, V behind U. With 4 and 3 knots, the first of V is values[4].
    std::vector<double> values;
    for (std::size_t left = uCount; left > 0; --left) mReader.Read(values.emplace_back());
    for (std::size_t left = vCount; left > 0; --left) mReader.Read(values.emplace_back());
    read.Resize(uCount, vCount);
    for (std::size_t i = 0; i < uCount; ++i) read.SetU(i, values[i]);
    for (std::size_t i = 0; i < vCount; ++i) read.SetV(i, values[uCount + i]);
    knots = read;
    return mStream;
}

// Goes row by row behind the two counts. Elements that are neither numbers nor points need an
// operator of their own, as the arrays above have.
template<class T> qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxDynamicMatrix<T>& matrix) {
    mWriter.WriteSize(matrix.GetRowCount());
    mWriter.WriteSize(matrix.GetColumnCount());
    for (std::size_t row = 0; row < matrix.GetRowCount(); ++row)
        for (const T& element : matrix[row]) {
            if constexpr (std::is_same_v<T, double>)
                mWriter.Write(element);
            else if constexpr (std::is_same_v<T, qxTPoint3d<double>>)
                mHelper.WritePoint(element);
            else
                *this << element;
        }
    return mStream;
}

template<class T> qxBICadcamTypes::Stream& qxBICadcamTypes::operator>>(qxDynamicMatrix<T>& matrix) {
    const std::size_t rows = ReadCount(mReader, mStream), columns = ReadCount(mReader, mStream);
    // Again sizes of 0 or 1, just enough to have an empty matrix refused.
    qxDynamicMatrix<T> read(rows > 0, columns > 0); // an empty one throws
    std::vector<T> elements;
    for (std::size_t row = 0; row < rows; ++row)
        for (std::size_t column = 0; column < columns; ++column) {
            // The reference is good only until the next emplace_back, so the element is filled at
            // once.
            T& element = elements.emplace_back();
            if constexpr (std::is_same_v<T, double>)
                mReader.Read(element);
            else if constexpr (std::is_same_v<T, qxTPoint3d<double>>)
                mHelper >> element;
            else
                *this >> element;
        }
    read.Resize(rows, columns);
    // Cuts the flat vector into rows: in a matrix of 2 by 3, row 0 starts at element 0 and row 1
    // at element 3.
    auto element = elements.begin();
    for (std::size_t row = 0; row < rows; ++row, element += std::ptrdiff_t(columns))
        std::copy_n(element, columns, read[row].begin());
    // Happens last, so a stream that breaks off leaves the caller's matrix unchanged.
    matrix = std::move(read);
    return mStream;
}

#define QX_ARRAY(N)                                                                                          \
    template qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const std::array<double, N>&);             \
    template qxBICadcamTypes::Stream& qxBICadcamTypes::operator>>(std::array<double, N>&);
// The templates are defined in this source file, so other files can use only the sizes and element
// types listed here; a new one needs its own line. QX_MATRIX is variadic because the comma in
// std::array<double, 4> would otherwise split its argument in two.
QX_ARRAY(2)
QX_ARRAY(3)
QX_ARRAY(4)
#define QX_MATRIX(...)                                                                                       \
    template qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxDynamicMatrix<__VA_ARGS__>&);      \
    template qxBICadcamTypes::Stream& qxBICadcamTypes::operator>>(qxDynamicMatrix<__VA_ARGS__>&);
QX_MATRIX(double)
QX_MATRIX(qxTPoint3d<double>)
QX_MATRIX(std::array<double, 4>)

} // namespace cadcam
