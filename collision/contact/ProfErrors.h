#pragma once

// What the contact solver throws, by value. The classes hold nothing: callers turn each into a text of their
// own.
namespace prof {

class WerkzeugFehler {};
class HohlWerkzeugFehler : public WerkzeugFehler {};
class HohlWerkzeugTeilFehler : public WerkzeugFehler {};
class NichtAlsHohlWerkzeugTeilMoeglichFehler : public HohlWerkzeugTeilFehler {};

class SimplexFehler {};
class DreiecksFehler : public SimplexFehler {};
class KantenFehler : public SimplexFehler {};

class MotionFehler {};
class TranslationsFehler : public MotionFehler {};
class BewegungsFehler : public MotionFehler {};

class TippunktFehler {};
class MathFehler {};
class DecreaseIntervalMayHelpFehler {};

// Every diagnostic line that precedes an error goes to the standard error stream through here.
[[gnu::format(printf, 1, 2)]] void Diagnose(const char* format, ...);

} // namespace prof
