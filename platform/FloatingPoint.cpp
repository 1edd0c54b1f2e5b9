/*
 * Translates between the layer's control word and the processor's MXCSR register, and turns the
 * signals of faults into calls of a translator. SetFaultTranslator stores the translator for the
 * calling thread and, with the first one, installs HandleFault for the whole process. When a fault
 * comes, HandleFault calls the thread's translator, which leaves by throwing. Without one it
 * silences the fault for threads that merely inherited the masks, or else passes the signal to the
 * handler that was there before.
 */
#include "platform/FloatingPoint.h"

#include <csignal>
#include <mutex>
#include <ucontext.h>
#include <xmmintrin.h>

namespace platform {
namespace {

// Bits of MXCSR. 0x1100 keeps inexact results and denormal operands masked, while the other four
// faults raise signals.
constexpr std::uint32_t FlagBits = 0x3F, AllMasks = 0x1F80, MasksOfEnabledScopes = 0x1100, DenormalFlag = 0x2,
                        UnderflowFlag = 0x10, RoundingShift = 13, DenormalsAreZero = 0x40,
                        FlushToZero = 0x8000;
// Pairs each mask bit of the control word with its bit in MXCSR; both directions of the
// translation use this table.
constexpr struct {
    std::uint32_t control, processor;
} MaskBits[] = {{MaskInexact, 0x1000},   {MaskUnderflow, 0x800}, {MaskOverflow, 0x400},
                {MaskZeroDivide, 0x200}, {MaskInvalid, 0x80},    {MaskDenormal, 0x100}};
// Of operands, of results, or of both.
constexpr std::uint32_t FlushBoth = 0x1000000, FlushOperands = 0x2000000, FlushResults = 0x3000000;

// Constant initialization means that the signal handler can read it without running an initializer
// first.
thread_local constinit FaultTranslator translator = nullptr;
// Filled by InstallHandlers, and read by HandleFault when a fault isn't its own.
struct sigaction previousFloatAction, previousAccessAction;

std::uint32_t CodeOf(int signal, int reason, std::uint32_t flags) {
    if (signal == SIGSEGV) return FaultAccessViolation;
    switch (reason) {
    case FPE_FLTDIV:
        return FaultDivideByZero;
    case FPE_FLTOVF:
        return FaultOverflow;
    case FPE_FLTRES:
        return FaultInexactResult;
    case FPE_FLTINV:
        return FaultInvalidOperation;
    case FPE_FLTUND:
        // The system reports denormal operands and underflow with the same reason, so the flags
        // decide: 0x02 alone is a denormal operand, 0x12 an underflow.
        return (flags & DenormalFlag) && !(flags & UnderflowFlag) ? FaultDenormalOperand : FaultUnderflow;
    default:
        return FaultIntegerDivideByZero;
    }
}

void HandleFault(int signal, siginfo_t* information, void* context) {
    if (translator) {
        // The system enters handlers with all faults masked.
        const std::uint32_t state = static_cast<ucontext_t*>(context)->uc_mcontext.fpregs->mxcsr;
        // The translator throws, so the handler doesn't return and the system won't restore the
        // register. The thread's own masks are put back here, without the flags of this fault.
        _mm_setcsr(state & ~FlagBits);
        translator(CodeOf(signal, information->si_code, state), information);
    }
    // Leaves out integer division, which no mask can silence.
    if (signal == SIGFPE && information->si_code >= FPE_FLTDIV && information->si_code <= FPE_FLTINV) {
        // A thread that starts inside an enabled scope inherits its masks, but no translator.
        auto& state = static_cast<ucontext_t*>(context)->uc_mcontext.fpregs->mxcsr;
        if ((state & AllMasks) == MasksOfEnabledScopes) {
            // This changes the saved state, which the system loads on return. With the fault
            // masked, the instruction then yields its default result.
            state = (state | AllMasks) & ~FlagBits;
            return; // the instruction runs again, silently
        }
    }
    // A handler from before us is called in the form it was registered with. Ignoring counts as
    // the default action, as returning to the same instruction would fault again without end.
    const struct sigaction& previous = signal == SIGSEGV ? previousAccessAction : previousFloatAction;
    if (previous.sa_flags & SA_SIGINFO) return previous.sa_sigaction(signal, information, context);
    if (previous.sa_handler != SIG_DFL && previous.sa_handler != SIG_IGN) return previous.sa_handler(signal);
    std::signal(signal, SIG_DFL); // the instruction runs again, and the process ends
}

void InstallHandlers() {
    static std::once_flag once;
    // A second installation would save HandleFault as its own predecessor, and a fault passed on
    // would call it forever.
    std::call_once(once, [] {
        struct sigaction action {};
        action.sa_sigaction = HandleFault;
        // SA_NODEFER is needed because a handler left by an exception would otherwise leave its
        // signal blocked.
        action.sa_flags = SA_SIGINFO | SA_NODEFER | SA_ONSTACK; // the host may handle stack overflows
        sigaction(SIGFPE, &action, &previousFloatAction);
        sigaction(SIGSEGV, &action, &previousAccessAction);
    });
}

} // namespace

std::uint32_t GetFloatControl() {
    const std::uint32_t state = _mm_getcsr();
    // Moves rounding from bits 13 and 14 to bits 8 and 9: 0x6000 becomes 0x300.
    std::uint32_t control = ((state >> RoundingShift) & 3) << 8;
    for (const auto& bit : MaskBits)
        if (state & bit.processor) control |= bit.control;
    const bool operands = state & DenormalsAreZero, results = state & FlushToZero;
    return control | (operands && results ? FlushBoth
                      : operands          ? FlushOperands
                      : results           ? FlushResults
                                          : 0);
}

// Changes only the bits in the mask and keeps the rest. With everything masked, the value 0 and
// the mask MaskZeroDivide turn 0x8001F into 0x80017, and 0x1F80 in the register into 0x1D80. Flags
// already raised stay.
void SetFloatControl(std::uint32_t value, std::uint32_t mask) {
    const std::uint32_t control = (GetFloatControl() & ~mask) | (value & mask),
                        flush = control & DenormalControl;
    std::uint32_t state = (_mm_getcsr() & FlagBits) | ((control & RoundingControl) >> 8 << RoundingShift);
    for (const auto& bit : MaskBits)
        if (control & bit.control) state |= bit.processor;
    if (flush == FlushBoth || flush == FlushOperands) state |= DenormalsAreZero;
    if (flush == FlushBoth || flush == FlushResults) state |= FlushToZero;
    _mm_setcsr(state);
}

// Masks, rounding and the treatment of denormals stay as they are.
void ClearFloatFlags() {
    _mm_setcsr(_mm_getcsr() & ~FlagBits);
}

FaultTranslator SetFaultTranslator(FaultTranslator next) {
    // The handlers stay once installed, even after a null translator. Returning the previous one
    // lets a nested scope restore it.
    if (next) InstallHandlers();
    const FaultTranslator previous = translator;
    translator = next;
    return previous;
}

} // namespace platform
