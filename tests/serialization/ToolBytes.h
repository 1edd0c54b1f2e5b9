/*
 * Builds small tools and, separately, the bytes that their records should hold, so that tests can
 * check writer and reader against something other than each other. Bytes joins raw values,
 * PartBytes and SolidBytes put together the nested records of parts, and Write and ReadWhole call
 * the library itself. The factories and the byte builders repeat the same numbers, so a change to
 * one side needs the same change on the other.
 */
#pragma once
#include "serialization/qxBITools.h"
#include "serialization/qxBOTools.h"
#include "tests/serialization/ByteStream.h"
#include "tools/qxEachTool.h"
#include "tools/qxSolidDefinitionVisitors.h"

// Tools, and their records put together by hand.
namespace toolbytes {

using namespace cadcam;
using misc::MakeAuto;
using CuttingPart = qxCuttingPartDefinition<double>;
using RevolvedSolid = qxRevolvedSolidDefinition<double>;

// Each value takes the bytes of its own type; strings are bytes already.
template<class... Values> std::string Bytes(const Values&... values) {
    // The type of an argument sets its width: 1. adds a double and '\0' a single byte, so a
    // literal of another type shifts all that follows. A plain string literal is not a std::string
    // and would add its closing zero too.
    std::string bytes;
    const auto put = [&bytes](const auto& value) {
        if constexpr (std::is_same_v<std::decay_t<decltype(value)>, std::string>)
            bytes += value;
        else
            bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    };
    (put(values), ...);
    return bytes;
}

inline std::string Text(const std::u16string& text) {
    // The length counts UTF-16 units and not bytes: u"name" gives Size 4 and then 8 bytes.
    return Bytes(Size(text.size())) +
           std::string(reinterpret_cast<const char*>(text.data()), 2 * text.size());
}

inline std::string Write(const qxTool& tool) {
    ByteStream stream;
    qxBOTools(stream, false) << tool;
    return stream.GetBytes();
}

inline ByteStream MakeStream(const std::string& bytes) {
    ByteStream stream;
    std::size_t size = bytes.size();
    stream.Write(bytes.data(), size);
    stream.Seek(0);
    return stream;
}

// The record has to end where the bytes do.
inline qxAutoPointer<qxTool> ReadWhole(const std::string& bytes, std::uint32_t version = 2149,
                                       std::vector<qxBILostData>* lostData = nullptr) {
    ByteStream stream = MakeStream(bytes);
    const auto tool = qxBITools(stream, version, false, lostData, true, true, 1).ReadTool();
    EXPECT_TRUE(stream.IsAtEnd());
    return tool;
}

inline std::string ContourBytes(const qx2dContour<double>& contour) {
    ByteStream stream;
    qxBOHelper(stream, false) << contour;
    return stream.GetBytes();
}
inline std::string SolidBytes(const RevolvedSolid& solid) {
    // The second number tells the kinds of solid apart: 0 is revolved here, while PartBytes has 1
    // for extruded and 3 for turning solids.
    return Bytes(1, 0, ContourBytes(solid.GetContour()));
}

inline qx2dContour<double> MakeSquare(double edge) {
    return qx2dContour<double>(qx2dPolyLine<double>({{0, 0}, {edge, 0}, {edge, edge}, {0, edge}, {0, 0}}));
}
inline RevolvedSolid Cylinder(double radius, double height) {
    return {qx2dPolyLine<double>({{radius, 0}, {radius, height}}), 1};
}
inline qxExtrudedSolidDefinition<double> Extruded() {
    // PartBytes repeats these numbers by hand, the square of 4 included.
    return {qxExtrudedContourProfile<double>{{MakeSquare(4)}, 0.5, {0, 0, 1}}, {0, 0, 3}, 1};
}
inline qxHolder Holder() {
    return qxHolder(Cylinder(20, 32));
}
inline qxArbor Arbor() {
    return qxArbor(Cylinder(6, 8));
}
inline qxHolder TurningHolder(std::uint32_t insertType) {
    return qxHolder(qxTurningSolidDefinition<double>(1, insertType));
}

// The solids of this file's own parts.
inline std::string PartBytes(const qxToolPartDefinition<double>& part) {
    class Getter : public qxEachSolidDefinition<Getter, double> {
    public:
        std::string bytes;
        void Handle(const RevolvedSolid& solid) { bytes = SolidBytes(solid); }
        void Handle(const qxExtrudedSolidDefinition<double>&) {
            bytes = Bytes(1, 1, Size(1), ContourBytes(MakeSquare(4)), 0.5, 0., 0., 1., 0., 0., 3.);
        }
        void Handle(const qxTurningSolidDefinition<double>& s) {
            // The parameters come from the solid's getters, so this checks their places in the
            // record and not their values.
            bytes = Bytes(1, 3, s.GetInsertType(), s.GetType(), 0, 1, 10., s.GetParameterA(),
                          s.GetParameterB(), s.GetParameterC(), s.GetParameterD(), s.GetParameterE(),
                          s.GetParameterF(), s.GetParameterG(), s.GetParameterH(), s.GetParameterI());
        }
        // A part with one of these solids yields an empty string, so PartBytes can't give the
        // expected bytes for it.
        void Handle(const qxMeshSolidDefinition<double>&) {}
        void Handle(const qxWireSolidDefinition<double>&) {}
        void Handle(const qxContourTurningSolidDefinition<double>&) {}
    } getter;
    part.GetSolidDefinition()->Accept(getter);
    return getter.bytes;
}

// A revolved tool with flutes of 16, 40 long, and what its record ends with.
template<class Tool, class... Own> qxAutoPointer<qxTool> MakeRevolved(const Own&... own) {
    // The values in own go between the arbor and the shoulder; a tool class with another
    // constructor order has to be made directly.
    return MakeAuto<Tool>(10., Holder(), 40., 16., Arbor(), own..., qxShoulder(8, 32, 1), 1);
}
// Holds the numbers of MakeRevolved in record order: 16 comes before 40 and the arbor before the
// holder, the reverse of the constructor call. The diameter is a parameter because some tools are
// recorded with 20 instead of 10.
inline std::string CommonFields(double diameter = 10) {
    return Bytes(diameter, 16., 40., PartBytes(Arbor()), PartBytes(Holder()), 1, 8., 32.);
}

} // namespace toolbytes
