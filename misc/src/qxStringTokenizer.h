#pragma once
#include "misc/src/qxstring.h"

#include <cstddef>
#include <vector>

namespace misc {

// Splits text at any of several delimiter characters, or at one delimiter string. Quoted stretches stay
// together and lose their quotes. The tokens stay here until the next call.
class qxStringTokenizer {
public:
    // In character mode each character is a delimiter or a quote of its own, else the whole strings are.
    qxStringTokenizer(const qxstring& delimiters, const qxstring& quotes, bool characterMode);

    void SetDelimiterCharacters(const qxstring&); // switches to character mode
    void SetDelimiterString(const qxstring&);     // switches to string mode
    void SetQuotes(const qxstring& quotes) { mQuotes = quotes; }

    // Character mode replaces the earlier tokens, string mode adds to them. By value: the text may be one of
    // the tokens.
    void Tokenize(qxstring text);

    const qxstring& GetToken(std::size_t index) const {
        return mTokens[index];
    } // the caller checks the index
    std::size_t GetTokenCount() const { return mTokens.size(); }
    const std::vector<qxstring>& GetTokens() const { return mTokens; }
    auto begin() const { return mTokens.begin(); }
    auto end() const { return mTokens.end(); }

private:
    void SplitAtCharacters(const std::u16string& text);
    void SplitAtString(std::u16string_view text);

    qxstring mDelimiterCharacters;
    qxstring mDelimiterString;
    bool mCharacterMode;
    qxstring mQuotes;
    std::vector<qxstring> mTokens;
};

} // namespace misc
using misc::qxStringTokenizer;
