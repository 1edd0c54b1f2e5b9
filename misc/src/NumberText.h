#pragma once
#include "misc/src/qxstring.h"

#include <ios>

// Numbers as text and back. The decimal separator is a point, whatever the host's locale, except where a
// locale is named. Failures are qxmiscException.
namespace misc {

// The precision is the number of decimals; 0 stands for six. Whole numbers ignore it, so that templates can
// format either kind.
qxstring ToString(int, std::uint16_t precision = 0);
qxstring ToString(unsigned, std::uint16_t precision = 0);
qxstring ToString(long, std::uint16_t precision = 0);
qxstring ToString(unsigned long, std::uint16_t precision = 0);
qxstring ToString(long long, std::uint16_t precision = 0);
qxstring ToString(unsigned long long, std::uint16_t precision = 0);
qxstring ToString(double, std::uint16_t precision = 0);

qxstring ToHexString(std::uint32_t);                              // 0x000000ff; ten zeros for 0
qxstring ToStringPadded(std::uint32_t, std::size_t minimumWidth); // zeros in front
qxstring ToStringTrimmed(double,
                         std::uint16_t precision); // without trailing zeros, unless the precision is 0
qxstring ToStringNoThrow(double, std::uint16_t precision, bool trim); // 0.0 when it can't be formatted
qxstring FormatByteSize(std::uint64_t bytes);                         // 1.50 KB

// Removes the zeros at the end of a decimal fraction, and a point that is then last.
void TrimZeros(qxstring&);

// How many digits show that the absolute values differ. Equal ones give 2.
std::uint16_t GetDistinguishingDigits(double a, double b);

// These read the number at the start of the text, after blanks, and ignore what follows it.
void FromString(const qxstring&, char&); // the first character, a blank too
void FromString(const qxstring&, std::int16_t&);
void FromString(const qxstring&, std::uint16_t&);
void FromString(const qxstring&, std::int32_t&);
void FromString(const qxstring&, std::uint32_t&);
void FromString(const qxstring&, std::int64_t&);
void FromString(const qxstring&, std::uint64_t&);
void FromString(const qxstring&, float&);
void FromString(const qxstring&, double&);
void FromHexString(const qxstring&, std::uint32_t&);

// In the manner of a named locale; an unknown name is a std::runtime_error. The mask selects the flags that
// are set.
qxstring ToString(long, const qxstring& localeName, std::ios_base::fmtflags, std::ios_base::fmtflags mask);
qxstring ToString(unsigned long, const qxstring& localeName, std::ios_base::fmtflags,
                  std::ios_base::fmtflags mask);
qxstring ToString(bool, const qxstring& localeName, std::ios_base::fmtflags, std::ios_base::fmtflags mask);
qxstring ToString(double, const qxstring& localeName, std::streamsize precision, std::ios_base::fmtflags,
                  std::ios_base::fmtflags mask);
qxstring ToString(long double, const qxstring& localeName, std::streamsize precision, std::ios_base::fmtflags,
                  std::ios_base::fmtflags mask);
void FromString(const qxstring&, long&, const qxstring& localeName);
void FromString(const qxstring&, unsigned long&, const qxstring& localeName);
void FromString(const qxstring&, bool&, const qxstring& localeName); // 0 and 1, or the locale's names
void FromString(const qxstring&, double&, const qxstring& localeName);
void FromString(const qxstring&, long double&, const qxstring& localeName);

} // namespace misc
