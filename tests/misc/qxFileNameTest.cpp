/*
 * Checks how qxFileName splits a path into folder, name and extension and joins them again.
 * Slashes become backslashes, a folder that isn't empty ends with one, and the extension is kept
 * without its dot. An optional flag turns the parts to lower case, including those set later.
 */
#include "misc/src/qxFileName.h"

#include <gtest/gtest.h>

namespace {

TEST(qxFileName, SplitsPaths) {
    // The last dot splits off the extension, but a dot in the folder doesn't count. D: alone is a
    // folder, while D:x is a name. Joining doesn't always restore the input: /tmp loses its slash
    // and file. its dot.
    const struct {
        const char *path, *folder, *name, *extension, *fullName;
    } cases[] = {
        {"D:/Data/Model.final.STL", "D:\\Data\\", "Model.final", "STL", "D:\\Data\\Model.final.STL"},
        {"archive.d/readme", "archive.d\\", "readme", "", "archive.d\\readme"},
        {".profile", "", "", "profile", ".profile"},
        {"D:", "D:\\", "", "", "D:\\"},
        {"D:x", "", "D:x", "", "D:x"},
        {"dir/", "dir\\", "", "", "dir\\"},
        {"dir\\", "dir\\", "", "", "dir\\"},
        {"file.", "", "file", "", "file"},
        {"/tmp", "", "tmp", "", "tmp"},
        {"", "", "", "", ""},
    };
    for (const auto& c : cases) {
        const qxFileName name{qxstring(c.path)};
        EXPECT_EQ(name.GetFolder(), qxstring(c.folder)) << c.path;
        EXPECT_EQ(name.GetName(), qxstring(c.name)) << c.path;
        EXPECT_EQ(name.GetExtension(), qxstring(c.extension)) << c.path;
        EXPECT_EQ(name.GetFullName(), qxstring(c.fullName)) << c.path;
    }
}

TEST(qxFileName, NormalizesItsParts) {
    EXPECT_EQ(qxFileName("a", "b", ".txt").GetFullName(), qxstring("a\\b.txt"));
    qxFileName name("D:/Data/Model.final.STL", true);
    EXPECT_EQ(name.GetFullName(), qxstring("d:\\data\\model.final.stl"));
    name.SetName("ABC/D");
    EXPECT_EQ(name.GetName(), qxstring("abc\\d"));
    // A text without a dot also clears the extension stl set before.
    name.SetNameWithExtension("readme");
    EXPECT_EQ(name.GetNameWithExtension(), qxstring("readme"));
    // Assigning a plain text keeps the lower case flag. The flag takes part in the comparison, so
    // equal parts alone are not enough.
    name = "X.Y";
    EXPECT_EQ(name, qxFileName("", "x", "y", true));
    EXPECT_NE(name, qxFileName("", "x", "y", false));
}

TEST(qxFileName, ExtendsItsParts) {
    qxFileName name("b\\n.x");
    name.AppendFolder("\\c/d");
    name.PrependFolder("a");
    name.AppendName("2");
    name.PrependName("1");
    name.AppendExtension("z");
    // The extension grows from x to xz and then wxz; the dot given here is dropped.
    name.PrependExtension(".w");
    EXPECT_EQ(name.GetFullName(), qxstring("a\\b\\c\\d\\1n2.wxz"));
}

TEST(qxFileName, MovesToAnotherRoot) {
    for (const char* root : {"D:\\Root", "D:/Root/"}) {
        qxFileName name("D:\\Root\\Sub\\f.txt");
        // Part of a folder name is no prefix, and the refusal must leave the path intact for the
        // next call.
        EXPECT_FALSE(name.RemoveFolderPrefix("D:\\Roo"));
        EXPECT_TRUE(name.RemoveFolderPrefix(root));
        name.PrependFolder("E:\\New");
        EXPECT_EQ(name.GetFullName(), qxstring("E:\\New\\Sub\\f.txt")) << root;
    }
}

} // namespace
