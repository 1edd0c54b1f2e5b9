#pragma once
#include "platform/FloatingPoint.h"

#include <stdexcept>

namespace misc {

struct float_exception : std::runtime_error {
    using std::runtime_error::runtime_error;
};
#define QX_FLOAT_EXCEPTION(NAME, TEXT)                                                                       \
    struct NAME : float_exception {                                                                          \
        NAME() : float_exception(TEXT) {}                                                                    \
    };
QX_FLOAT_EXCEPTION(fe_denormal_operand, "Denormal operand")
QX_FLOAT_EXCEPTION(fe_divide_by_zero, "Division by zero")
QX_FLOAT_EXCEPTION(fe_inexact_result, "Inexact result")
QX_FLOAT_EXCEPTION(fe_invalid_operation, "Invalid operation")
QX_FLOAT_EXCEPTION(fe_overflow, "Numeric overflow")
QX_FLOAT_EXCEPTION(fe_stack_check, "Floating point stack exception")
QX_FLOAT_EXCEPTION(fe_underflow, "Numeric underflow")
QX_FLOAT_EXCEPTION(fe_multiple_faults, "Multiple faults")
QX_FLOAT_EXCEPTION(fe_multiple_traps, "Multiple traps")
QX_FLOAT_EXCEPTION(fe_unknown, "Floating point Unknown exception")
#undef QX_FLOAT_EXCEPTION

[[noreturn]] void TranslateStructuredException(std::uint32_t code, void* information);
platform::FaultTranslator InstallFloatExceptionTranslator(); // returns the one before
void EnableFloatExceptions(std::uint32_t maskBits);          // throws these faults from now on
void SetFloatExceptionMasks(std::uint32_t maskBits);         // all others aren't silent

} // namespace misc

// The scopes change how the calling thread treats floating-point faults, and belong to it. What lies in
// between must be able to throw: the compiler takes std::sqrt and its like for functions that can't.

// Enabled: invalid operations, divisions by zero, overflows and underflows throw. Otherwise nothing does.
class qxFloatExceptionScope {
public:
    explicit qxFloatExceptionScope(bool enable);
    ~qxFloatExceptionScope();
    qxFloatExceptionScope(const qxFloatExceptionScope&) = delete;
    qxFloatExceptionScope& operator=(const qxFloatExceptionScope&) = delete;

private:
    std::uint32_t mSavedControlWord = 0;
    platform::FaultTranslator mSavedTranslator = nullptr;
    bool mActive = false;
};

// Restores the whole state. Workers of a loop take over that of the thread that runs it.
class qxFloatControlScope {
public:
    static constexpr struct RoundToNearest {
    } ToNearest{};

    qxFloatControlScope();
    explicit qxFloatControlScope(const qxFloatControlScope& applied);
    qxFloatControlScope(std::uint32_t value, std::uint32_t mask);
    explicit qxFloatControlScope(RoundToNearest);
    ~qxFloatControlScope() { Restore(); }
    qxFloatControlScope& operator=(const qxFloatControlScope&) = delete;
    void Restore() const;

private:
    std::uint32_t mSavedControlWord;
    platform::FaultTranslator mSavedTranslator;
};

class qxFloatMaskAllScope {
public:
    qxFloatMaskAllScope();
    ~qxFloatMaskAllScope();
    qxFloatMaskAllScope(const qxFloatMaskAllScope&) = delete;
    qxFloatMaskAllScope& operator=(const qxFloatMaskAllScope&) = delete;

private:
    std::uint32_t mSavedControlWord;
};
