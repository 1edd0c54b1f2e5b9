#include "misc/src/qxFloatScope.h"

#include "misc/src/MiniDump.h"

using namespace platform;

namespace misc {

void TranslateStructuredException(std::uint32_t code, void* information) {
    TryWriteMiniDump(information);
    ClearFloatFlags();
    switch (code) {
    case FaultDenormalOperand:
        throw fe_denormal_operand();
    case FaultDivideByZero:
        throw fe_divide_by_zero();
    case FaultInexactResult:
        throw fe_inexact_result();
    case FaultInvalidOperation:
        throw fe_invalid_operation();
    case FaultOverflow:
        throw fe_overflow();
    case FaultStackCheck:
        throw fe_stack_check();
    case FaultUnderflow:
        throw fe_underflow();
    case FaultMultipleFaults:
        throw fe_multiple_faults();
    case FaultMultipleTraps:
        throw fe_multiple_traps();
    default:
        throw fe_unknown();
    }
}

FaultTranslator InstallFloatExceptionTranslator() {
    InitMiniDump();
    return SetFaultTranslator(TranslateStructuredException);
}

void EnableFloatExceptions(std::uint32_t maskBits) {
    InstallFloatExceptionTranslator(); // first, as it may throw
    ClearFloatFlags();
    SetFloatControl(0, maskBits & MaskAll);
}

void SetFloatExceptionMasks(std::uint32_t maskBits) {
    ClearFloatFlags();
    SetFloatControl(maskBits, MaskAll);
}

} // namespace misc

constexpr std::uint32_t WholeState = MaskAll | RoundingControl | DenormalControl;

static FaultTranslator GetTranslator() {
    const FaultTranslator current = SetFaultTranslator(nullptr);
    SetFaultTranslator(current);
    return current;
}

qxFloatExceptionScope::qxFloatExceptionScope(bool enable) {
    mSavedControlWord = GetFloatControl();
    if (!enable && (mSavedControlWord & MaskAll) == MaskAll) return;
    mSavedTranslator = GetTranslator();
    if (enable) {
        misc::EnableFloatExceptions(MaskInvalid | MaskZeroDivide | MaskOverflow | MaskUnderflow);
    } else {
        SetFaultTranslator(nullptr);
        misc::SetFloatExceptionMasks(MaskAll);
    }
    mActive = true;
}

qxFloatExceptionScope::~qxFloatExceptionScope() {
    if (!mActive) return;
    ClearFloatFlags();
    SetFloatControl(mSavedControlWord, MaskAll);
    SetFaultTranslator(mSavedTranslator);
}

qxFloatControlScope::qxFloatControlScope()
    : mSavedControlWord(GetFloatControl()), mSavedTranslator(GetTranslator()) {}
qxFloatControlScope::qxFloatControlScope(const qxFloatControlScope& applied) : qxFloatControlScope() {
    applied.Restore();
}
qxFloatControlScope::qxFloatControlScope(std::uint32_t value, std::uint32_t mask) : qxFloatControlScope() {
    SetFloatControl(value, mask);
}
qxFloatControlScope::qxFloatControlScope(RoundToNearest) : qxFloatControlScope(0, RoundingControl) {}

void qxFloatControlScope::Restore() const {
    ClearFloatFlags(); // an old one would name the next fault
    SetFloatControl(mSavedControlWord, WholeState);
    SetFaultTranslator(mSavedTranslator);
}

qxFloatMaskAllScope::qxFloatMaskAllScope() : mSavedControlWord(GetFloatControl()) {
    misc::SetFloatExceptionMasks(MaskAll);
}
qxFloatMaskAllScope::~qxFloatMaskAllScope() {
    ClearFloatFlags();
    SetFloatControl(mSavedControlWord, MaskAll);
}
