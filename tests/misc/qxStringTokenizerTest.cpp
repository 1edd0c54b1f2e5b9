/*
 * Checks the two ways in which qxStringTokenizer splits a text: at any one of several characters,
 * or at a whole string. Quotes protect delimiters in both, but only the first way starts a new
 * list on each call, while the second adds to the tokens already there.
 */
#include "misc/src/qxStringTokenizer.h"

#include <gtest/gtest.h>

namespace {

using Tokens = std::vector<qxstring>;

TEST(qxStringTokenizer, SplitsAtCharacters) {
    const struct {
        const char* text;
        Tokens tokens;
    } cases[] = {
        {"a::b|c", {"a", "b", "c"}},
        {"\"a:b\":c", {"a:b", "c"}},
        {":|a|:", {"a"}},
        {"x\"a:b'c:d", {"xa:bc", "d"}}, // any quote closes any other
        {"a:\"b:c", {"a", "b:c"}},      // an open quote runs to the end
        {"\"\":", {}},
        {"", {}},
    };
    // One tokenizer serves all cases, as each call replaces the tokens of the one before.
    qxStringTokenizer tokenizer(":|", "\"'", true);
    for (const auto& c : cases) {
        tokenizer.Tokenize(c.text);
        EXPECT_EQ(tokenizer.GetTokens(), c.tokens) << c.text;
    }
}

TEST(qxStringTokenizer, SplitsAtAString) {
    const struct {
        const char* text;
        Tokens tokens;
    } cases[] = {
        {"x, y, ", {"x", "y"}},
        {", x", {"x"}},
        {"x,y, z", {"x,y", "z"}},
        {"a''b, c''d, e", {"ab, cd", "e"}},
        {"''a, b'', c", {"''a", "b, c"}}, // a leading quote is kept, so the next one opens
        {"a''b, c", {"ab, c"}},
        {"a''b'', c", {"ab, c"}},
        {"", {}},
    };
    for (const auto& c : cases) {
        // A new tokenizer for each case, since the tokens would pile up otherwise.
        qxStringTokenizer tokenizer(", ", "''", false);
        tokenizer.Tokenize(c.text);
        EXPECT_EQ(tokenizer.GetTokens(), c.tokens) << c.text;
    }
}

TEST(qxStringTokenizer, SwitchesModes) {
    qxStringTokenizer tokenizer("--", "", false);
    tokenizer.Tokenize("a--b:c");
    tokenizer.Tokenize("d");
    EXPECT_EQ(tokenizer.GetTokens(), (Tokens{"a", "b:c", "d"}));
    tokenizer.SetDelimiterCharacters(":");
    // The text comes from the list that this call replaces: "b:c" turns into "b" and "c".
    tokenizer.Tokenize(tokenizer.GetToken(1));
    EXPECT_EQ(tokenizer.GetTokens(), (Tokens{"b", "c"}));
    // An empty delimiter splits nowhere, so "e:f" is added whole.
    tokenizer.SetDelimiterString("");
    tokenizer.Tokenize("e:f");
    EXPECT_EQ(tokenizer.GetTokens(), (Tokens{"b", "c", "e:f"}));
}

} // namespace
