#pragma once
#include "serialization/qxBICadcamTypes2.h"
#include "serialization/qxBOCadcamTypes.h"
#include "tests/serialization/ToolBytes.h"

// Records of cadcam types as strings of bytes.
namespace toolbytes {

template<class T> std::string Record(const T& value, bool compact = false) {
    ByteStream stream;
    qxBOCadcamTypes(stream, compact) << value;
    return stream.GetBytes();
}
// The record has to end where the bytes do.
template<class T>
std::string ReadInto(T& value, const std::string& bytes, std::uint32_t version = 2149, bool compact = false) {
    ByteStream stream = MakeStream(bytes);
    return GetError([&] {
        qxBICadcamTypes2(stream, version, compact, nullptr, true, true) >> value;
        EXPECT_TRUE(stream.IsAtEnd()) << version;
    });
}

} // namespace toolbytes
