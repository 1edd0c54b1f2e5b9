#pragma once

namespace cc {

// For handlers: throws the caught exception again. What comes from the contact solver, whose errors have no
// texts, becomes a CollCoreException.
[[noreturn]] void RethrowSolverError();

} // namespace cc
