#pragma once
#include <cstdint>

// How the calling thread's processor treats floating-point faults, and who hears of them.
namespace platform {

// Bits of the control word. A set mask bit keeps that fault silent.
enum FloatControl : std::uint32_t {
    MaskInexact = 0x1,
    MaskUnderflow = 0x2,
    MaskOverflow = 0x4,
    MaskZeroDivide = 0x8,
    MaskInvalid = 0x10,
    MaskDenormal = 0x80000,
    MaskAll = 0x8001F,
    RoundingControl = 0x300,
    DenormalControl = 0x3000000
};
std::uint32_t GetFloatControl();
void SetFloatControl(std::uint32_t value, std::uint32_t mask);
void ClearFloatFlags();

// Called in the place of the instruction that failed, and has to throw. Faults of threads without a
// translator go to whoever handled them before.
using FaultTranslator = void (*)(std::uint32_t code, void* information);
FaultTranslator SetFaultTranslator(FaultTranslator); // of the calling thread; returns the one before

enum FaultCode : std::uint32_t {
    FaultAccessViolation = 0xC0000005,
    FaultDenormalOperand = 0xC000008D,
    FaultDivideByZero = 0xC000008E,
    FaultInexactResult = 0xC000008F,
    FaultInvalidOperation = 0xC0000090,
    FaultOverflow = 0xC0000091,
    FaultStackCheck = 0xC0000092,
    FaultUnderflow = 0xC0000093,
    FaultIntegerDivideByZero = 0xC0000094,
    FaultMultipleFaults = 0xC00002B4,
    FaultMultipleTraps = 0xC00002B5
};

} // namespace platform
