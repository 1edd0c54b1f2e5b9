/*
 * Splits text in one of two ways, chosen by mCharacterMode. Character mode walks the text once
 * with a flag for quotes; string mode cuts pieces off the front of a view. Both put their results
 * into mTokens.
 */
#include "misc/src/qxStringTokenizer.h"

namespace misc {

namespace {

constexpr auto None = std::u16string_view::npos;

} // namespace

// Fills only the delimiters of the chosen mode; the other ones stay empty until their setter is
// called.
qxStringTokenizer::qxStringTokenizer(const qxstring& delimiters, const qxstring& quotes, bool characterMode)
    : mCharacterMode(characterMode), mQuotes(quotes) {
    (characterMode ? mDelimiterCharacters : mDelimiterString) = delimiters;
}

void qxStringTokenizer::SetDelimiterCharacters(const qxstring& delimiters) {
    mDelimiterCharacters = delimiters;
    mCharacterMode = true;
}

void qxStringTokenizer::SetDelimiterString(const qxstring& delimiter) {
    mDelimiterString = delimiter;
    mCharacterMode = false;
}

void qxStringTokenizer::Tokenize(qxstring text) {
    if (mCharacterMode)
        SplitAtCharacters(text.Text());
    else
        SplitAtString(text.Text());
}

void qxStringTokenizer::SplitAtCharacters(const std::u16string& text) {
    mTokens.clear();
    mTokens.reserve(text.size());
    std::u16string token;
    token.reserve(text.size());
    const auto endToken = [&] {
        // Empty tokens are dropped: with the delimiter ',' the text a,,b gives a and b.
        if (!token.empty()) mTokens.emplace_back(token);
        token.clear();
    };

    bool quoted = false;
    for (const char16_t c : text) {
        // Between quotes a delimiter is ordinary text. Only a flag is kept, so any quote character
        // ends what another one began.
        if (!quoted && mDelimiterCharacters.Text().find(c) != None)
            endToken();
        else if (mQuotes.Text().find(c) != None)
            quoted = !quoted;
        else
            token += c;
    }
    endToken();
}

void qxStringTokenizer::SplitAtString(std::u16string_view text) {
    const std::u16string_view delimiter = mDelimiterString.Text(), quote = mQuotes.Text();
    const auto add = [this](std::u16string_view part) {
        const std::u16string token(part); // g++ 12 warns wrongly when a temporary is moved in
        mTokens.emplace_back(token);
    };
    // An empty delimiter would be found at 0 and remove nothing, so the loop below would never
    // end.
    if (delimiter.empty()) {
        if (!text.empty()) add(text);
        return;
    }

    while (!text.empty()) {
        const auto headEnd = text.find(delimiter);
        if (headEnd == None) return add(text);
        // Only a quote ahead of the next delimiter counts. An empty quote is found at 0, which
        // turns quoting off.
        const auto opening = text.substr(0, headEnd).find(quote);
        // A quote at the start of a token is an ordinary character.
        if (opening == None || opening == 0) {
            if (headEnd > 0) add(text.substr(0, headEnd));
            text.remove_prefix(headEnd + delimiter.size());
            continue;
        }

        // With ',' and '"' the text a"b,c"d,e gives ab,cd here and leaves e for the next round.
        std::u16string token(text.substr(0, opening));
        text.remove_prefix(opening + quote.size());
        const auto closing = text.find(quote);
        if (closing == None || closing == 0) return add(token.append(text));
        token += text.substr(0, closing);
        text.remove_prefix(closing + quote.size());

        const auto tokenEnd = text.find(delimiter);
        if (tokenEnd == None || tokenEnd == 0) return add(token.append(text));
        add(token.append(text.substr(0, tokenEnd)));
        text.remove_prefix(tokenEnd + delimiter.size());
    }
}

} // namespace misc
