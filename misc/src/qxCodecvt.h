#pragma once
#include <locale>
#include <string>

// How the characters of a text file are stored. One wide character carries one UTF-16 unit.
class qxCodecvt : public std::codecvt<wchar_t, char, std::mbstate_t> {
public:
    using codecvt::codecvt;
    virtual std::string GetByteOrderMark() const = 0;
    virtual bool NeedsBinaryMode() const = 0; // it translates line ends itself
    virtual std::wstring GetWideByteOrderMark() const = 0;
};

// Each byte is the character of that code. A standard facet refuses bytes above 7F.
template<class Base> class qxByteConversion : public Base {
public:
    using Base::Base;
    using typename Base::extern_type;
    using typename Base::intern_type;
    using typename Base::result;
    using typename Base::state_type;

protected:
    result do_out(state_type&, const intern_type* from, const intern_type* fromEnd,
                  const intern_type*& fromNext, extern_type* to, extern_type* toEnd,
                  extern_type*& toNext) const override;
    result do_in(state_type&, const extern_type* from, const extern_type* fromEnd,
                 const extern_type*& fromNext, intern_type* to, intern_type* toEnd,
                 intern_type*& toNext) const override;
    int do_encoding() const noexcept override { return 1; }
    int do_max_length() const noexcept override { return 1; }
    int do_length(state_type&, const extern_type* from, const extern_type* end,
                  std::size_t max) const override;
};

extern template class qxByteConversion<std::codecvt<wchar_t, char, std::mbstate_t>>;
extern template class qxByteConversion<qxCodecvt>;

class qxASCIICodecvt : public qxByteConversion<qxCodecvt> {
public:
    using qxByteConversion::qxByteConversion;
    std::string GetByteOrderMark() const override { return {}; }
    bool NeedsBinaryMode() const override { return false; }
    std::wstring GetWideByteOrderMark() const override { return {}; }
};

// UTF-16, low byte first, with CR LF for a line feed.
class qxUTF16LECodecvt : public qxCodecvt {
public:
    using qxCodecvt::qxCodecvt;
    std::string GetByteOrderMark() const override { return mMarkBytes; }
    bool NeedsBinaryMode() const override { return true; }
    std::wstring GetWideByteOrderMark() const override { return mMarkChars; }

protected:
    result do_out(state_type&, const intern_type* from, const intern_type* fromEnd,
                  const intern_type*& fromNext, extern_type* to, extern_type* toEnd,
                  extern_type*& toNext) const override;
    // Converts one character a call; partial asks for more bytes.
    result do_in(state_type&, const extern_type* from, const extern_type* fromEnd,
                 const extern_type*& fromNext, intern_type* to, intern_type* toEnd,
                 intern_type*& toNext) const override;
    result do_unshift(state_type&, extern_type* to, extern_type*, extern_type*& toNext) const override;
    int do_encoding() const noexcept override { return 0; }
    bool do_always_noconv() const noexcept override { return false; }
    int do_max_length() const noexcept override { return 4; }
    int do_length(state_type&, const extern_type* from, const extern_type* end,
                  std::size_t max) const override;
    virtual result ConvertChar(intern_type character, extern_type*& to, extern_type* toEnd) const;

private:
    std::string mMarkBytes = "\xFF\xFE";
    std::wstring mMarkChars = L"\xFEFF";
};
