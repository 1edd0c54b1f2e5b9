/*
 * Writes a mesh as a binary or text STL file, and the points of a polyline as plain text. For a
 * binary file the header is settled first, either the default one or the one of the file about to
 * be replaced, and only then is the output opened. Coordinates are narrowed to float on the way
 * out, except in a text file that asks for the full type. A file that can't be opened, or that is
 * in a bad state after closing, ends in an exception.
 */
#include "geometry/mesh/qxWriteSTL.h"

#include "misc/src/qxFileSystem.h"
#include "misc/src/qxOFStream.h"
#include "misc/src/qxStdInputStream.h"
#include "misc/src/qxStdOutputStream.h"

#include <array>
#include <locale>
#include <string_view>

namespace cadcam {
namespace {

// A triangle takes four points of three floats and a 16-bit attribute, 48 + 2 bytes, so a file
// with two triangles has 80 + 4 + 100 = 184 bytes.
constexpr std::size_t HeaderSize = 80, CountSize = 4, TriangleSize = 50;
using Header = std::array<char, HeaderSize>;

[[noreturn]] void Fail(const misc::qxFileName& fileName) {
    throw misc::qxException(0, u"Can not use " + fileName.GetFullName() + u" to write an STL file.");
}

float ToFloat(float value) {
    return value;
}
// Keeps the result finite and free of subnormal floats: 1e-40 becomes 0, and -1e300 becomes -3e38.
// Converting a double beyond the range of float would be undefined.
float ToFloat(double value) {
    constexpr float largest = 3e38f;
    constexpr double smallest = 1.1754943508222875e-38;
    if (std::abs(value) < smallest) return 0;
    return value < -double(largest) ? -largest : value > double(largest) ? largest : float(value);
}

Header MakeHeader() {
    constexpr std::string_view title = "STL File";
    Header header;
    header.fill(' ');
    title.copy(header.data(), title.size());
    return header;
}

// Readers take a file that begins with "solid" for text, unless its size shows that it is binary.
Header ReadHeader(const misc::qxFileName& fileName) {
    misc::qxStdInputStream file(fileName.GetFullName());
    const std::uint64_t fileSize = file.GetSize();
    file.Seek(0);
    Header header = MakeHeader();
    std::size_t size = header.size();
    file.Read(header.data(), size);
    if (!std::string_view(header.data(), size).starts_with("solid")) return header;
    std::uint32_t count = 0;
    size = sizeof count;
    if (fileSize >= HeaderSize + CountSize) file.Read(&count, size);
    // A header that begins with "solid" is kept only if the size fits the count: with a count of
    // 2, the file must have 184 bytes. A file too short to hold a count leaves it at 0 and fails
    // the comparison, so it gets the default header, as does a text file from WriteText.
    return fileSize == HeaderSize + CountSize + TriangleSize * std::uint64_t(count) ? header : MakeHeader();
}

template<class T>
void WriteBinary(misc::qxBinOutputStream& stream, const Header& header, const qxTMesh<T>& mesh) {
    const auto write = [&stream](const void* data, std::size_t size) { stream.Write(data, size); };
    const auto writePoint = [&write](const qxTPoint3d<T>& p) {
        const float coordinates[3] = {ToFloat(p.x), ToFloat(p.y), ToFloat(p.z)};
        write(coordinates, sizeof coordinates);
    };
    const auto count = std::uint32_t(mesh.GetTrianglesCount());
    const std::uint16_t attribute = 0;
    write(header.data(), header.size());
    write(&count, sizeof count);
    // Runs over the same 32-bit count that was written, so the field and the number of records
    // agree.
    for (std::uint32_t i = 0; i < count; ++i) {
        // The mesh is const here, so this reads its triangles without marking its box stale.
        writePoint(mesh.GetTriangles()[i].faceNormal);
        for (int corner = 0; corner < 3; ++corner) writePoint(mesh.GetTrianglePoint(i, corner));
        write(&attribute, sizeof attribute);
    }
}

template<class T> void WriteText(std::wostream& stream, const qxTMesh<T>& mesh, bool asFloat) {
    const auto writePoint = [&](const wchar_t* start, const qxTPoint3d<T>& p) {
        stream << start;
        if (asFloat)
            stream << ToFloat(p.x) << L' ' << ToFloat(p.y) << L' ' << ToFloat(p.z) << L'\n';
        else
            stream << p.x << L' ' << p.y << L' ' << p.z << L'\n';
    };
    stream << L"solid ascii\n";
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i) {
        writePoint(L"  facet normal ", mesh.GetTriangles()[i].faceNormal);
        stream << L"    outer loop\n";
        for (int corner = 0; corner < 3; ++corner)
            writePoint(L"      vertex ", mesh.GetTrianglePoint(i, corner));
        stream << L"    endloop\n  endfacet\n";
    }
    stream << L"endsolid\n";
}

} // namespace

template<class T>
void qxWriteSTL(const misc::qxFileName& fileName, const qxTMesh<T>& mesh, bool binary, bool keepHeader,
                bool asFloat) {
    const misc::qxstring name = fileName.GetFullName();
    Header header = MakeHeader();
    // This must happen before the output is opened, which empties the old file.
    if (binary && keepHeader && misc::qxFileSystem::FileExists(name)) header = ReadHeader(fileName);
    // Without the binary flag, some platforms would turn each byte that equals a line feed into
    // two and shift all that follows.
    misc::qxOFStream file(name, binary ? std::ios::out | std::ios::binary : std::ios::out,
                          misc::TextEncoding::Ascii);
    if (!file.is_open() || !file.good()) Fail(fileName);
    if (binary) {
        // The wrapper refers to the file and lives only in this block, so it is gone before the
        // file closes.
        misc::qxStdOutputStream stream(file);
        WriteBinary(stream, header, mesh);
    } else {
        file.imbue(misc::LocaleOf(misc::TextEncoding::Ascii)); // numbers look the same for every host
        WriteText(file, mesh, asFloat);
    }
    // Closing flushes the buffer, so a late write error shows only in the state checked after it.
    file.close();
    if (!file.good()) Fail(fileName); // the disk may be full
}

template<class T> void qxSaveMeshAsSTL(const qxTMesh<T>& mesh, const misc::qxstring& fileName) {
    // The last argument has no effect here, as binary output is converted to float in any case.
    qxWriteSTL(misc::qxFileName(fileName), mesh, true, true, true);
}

template<class T> void qxWritePointList(const qx3dPolyLine<T>& polyLine, const misc::qxstring& fileName) {
    constexpr T limit = std::is_same_v<T, float> ? T(-9.999e-7f) : T(9.9e-11);
    const auto atLeastZero = [](T value) { return value < limit ? T(0) : value; };
    misc::qxOFStream file(fileName, std::ios::out | std::ios::trunc, misc::TextEncoding::Utf16);
    file.imbue(misc::LocaleOf(misc::TextEncoding::Utf16));
    for (const qxTPoint3d<T>& p : polyLine.GetPoints())
        file << atLeastZero(p.x) << L' ' << atLeastZero(p.y) << L' ' << p.z << L'\n';
}

// The templates are defined in this file alone, so a further coordinate type needs a line here to
// link.
#define QX_PRECISION(T)                                                                                      \
    template void qxWriteSTL(const misc::qxFileName&, const qxTMesh<T>&, bool, bool, bool);                  \
    template void qxSaveMeshAsSTL(const qxTMesh<T>&, const misc::qxstring&);                                 \
    template void qxWritePointList(const qx3dPolyLine<T>&, const misc::qxstring&);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
