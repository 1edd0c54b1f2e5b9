#pragma once
#include "misc/src/qxMemoryIOStream.h"
#include "misc/src/qxmiscException.h"
#include "serialization/qxBIHelper.h"
#include "serialization/qxBOHelper.h"

#include <cstring>
#include <gtest/gtest.h>

// A stream whose bytes a test puts together by hand or lets a writer make.
class ByteStream : public misc::qxMemoryIOStream {
public:
    template<class... Values> explicit ByteStream(Values... values) { Put(values...); }

    // Each value takes the bytes of its own type.
    template<class... Values> ByteStream& Put(Values... values) {
        (PutBytes(values), ...);
        return *this;
    }
    std::string GetBytes() { return {static_cast<const char*>(GetStreamBuffer()), GetSize()}; }
    bool IsAtEnd() { return GetPosition() == GetSize(); }

    // Reads from the start, in the form that the writers use.
    cadcam::qxBIHelper MakeReader(std::uint32_t version = 2149) {
        Seek(0);
        return {*this, version, false, true, true};
    }

private:
    template<class Value> void PutBytes(const Value& value) {
        std::size_t size = sizeof value;
        Write(&value, size);
    }
};

// The code and the text of the error, or nothing.
template<class Action> std::string GetError(Action action) {
    try {
        action();
    } catch (const misc::qxException& error) {
        return std::to_string(error.GetErrorCode()) + " " + misc::ToAnsi(error.GetMessage());
    }
    return {};
}

constexpr const char* EndOfStream = "2018 Unexpected end of binary log stream!";
using Size = std::uint64_t;
