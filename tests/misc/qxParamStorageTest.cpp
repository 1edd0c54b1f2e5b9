/*
 * Checks the parameter storage that stands in for the Windows registry, kept in a file named by
 * QX_REGISTRY_FILE. Values are found by names whose case does not matter. The tests write through
 * one object and read through another, or from another process, and end with a storage supplied by
 * the host.
 */
#include "misc/src/qxParamStorage.h"

#include <cstdlib>
#include <gtest/gtest.h>

using misc::qxParamStorageException;
using misc::qxWinRegOrCustomParamStorage;
using misc::qxWinRegParamStorage;

class ParamStorage : public testing::Test {
protected:
    // Removes what an aborted run may have left, so each test starts without values.
    static std::string UseEmptyRegistry() {
        const std::string path = testing::TempDir() + "qxParamStorageTest";
        setenv("QX_REGISTRY_FILE", path.c_str(), 1);
        std::remove(path.c_str());
        return path;
    }
    void TearDown() override {
        std::remove(path.c_str());
        // The storage puts a lock file beside its data.
        std::remove((path + ".lock").c_str());
    }

    // This must stay above storage: members are initialized in this order, and the variable has to
    // be set before the storage is opened.
    std::string path = UseEmptyRegistry();
    qxWinRegParamStorage storage{u"QX", u"Orvane", u"Section one"};
};

TEST_F(ParamStorage, KeepsValues) {
    storage.Set(u"count", 0xFFFFFFFFu);
    // Spaces, percent signs, line breaks and backslashes must survive being written to a file and
    // read back.
    storage.Set(u"Ratio % ", 0.1);
    storage.SetText(u"text", u"\u00e4 b\n\\");
    storage.SetText(u"empty", u"");
    qxWinRegParamStorage later(u"qx", u"ORVANE", u"section ONE");
    EXPECT_EQ(later.Get<std::uint32_t>(u"Count"), 0xFFFFFFFFu);
    // The same 32 bits read as a signed number give -1.
    EXPECT_EQ(later.Get<std::int32_t>(u"count"), -1);
    EXPECT_EQ(later.Get(u"ratio % ", 0.), 0.1);
    EXPECT_EQ(later.GetText(u"text"), qxstring(u"\u00e4 b\n\\"));
    // An empty text is a stored value, so the default is not used.
    EXPECT_EQ(later.GetText(u"empty", u"default"), qxstring());
    EXPECT_EQ(later.GetText(u"missing", u"default"), qxstring(u"default"));
    EXPECT_EQ(later.Get<double>(u"count", 7), 7); // another size
    try {
        later.Get<double>(u"missing");
        FAIL();
    } catch (const qxParamStorageException& e) {
        EXPECT_EQ(e.GetKind(), qxParamStorageException::Read);
        EXPECT_EQ(
            e.GetMessage().Text().find(
                u"Couldn't read parameter value: (Couldn't read registry value:missing [File not found."),
            0u);
    }
    EXPECT_EQ(later.GetParameters().size(), 6u);
    later.DeleteParameter(u"text");
    EXPECT_EQ(later.GetParameters().size(), 5u);
    EXPECT_THROW(later.DeleteParameter(u"text"), qxParamStorageException);
}

TEST_F(ParamStorage, OtherProcessesReadIt) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            storage.Set(u"count", 42);
            std::_Exit(0);
        },
        testing::ExitedWithCode(0), "");
    EXPECT_EQ(storage.Get<int>(u"count"), 42);
}

TEST_F(ParamStorage, SectionsHoldSections) {
    // Opening a storage is enough to create its section, even without a value.
    qxWinRegParamStorage below(u"QX", u"Orvane", u"Section one\\Below");
    ASSERT_EQ(storage.GetSections().size(), 1u);
    EXPECT_EQ(storage.GetSections().front().name, qxstring(u"Below"));
    qxWinRegParamStorage other = below;
    // The copy moves on to a section of its own, while the original stays at "Below".
    other.SetSection(u"Section one\\Other");
    EXPECT_EQ(storage.GetSections().size(), 2u);
    storage.DeleteSection(u"other");
    below.Set(u"flag", true);
    storage.DeleteSection(u"below");
    EXPECT_TRUE(storage.GetSections().empty());
    // The object outlives its section and then falls back to the default.
    EXPECT_FALSE(below.Get(u"flag", false));
}

TEST_F(ParamStorage, LastsInMemoryWhenItCannotBeWritten) {
    // Nothing can be created below /proc, so the value can only be kept in memory.
    setenv("QX_REGISTRY_FILE", "/proc/no/such/folder", 1);
    storage.Set(u"count", 3);
    EXPECT_EQ(storage.Get<int>(u"count"), 3);
}

TEST_F(ParamStorage, AHostMayBringItsOwn) {
    qxWinRegOrCustomParamStorage::SetCustomStorage(&storage);
    qxWinRegOrCustomParamStorage forwarder(u"other", u"other", u"other");
    // The forwarder chose its storage when it was constructed and keeps it. Later objects use the
    // registry again.
    qxWinRegOrCustomParamStorage::SetCustomStorage(nullptr);
    forwarder.Set(u"count", 5);
    EXPECT_FALSE(forwarder.UsesRegistry());
    EXPECT_EQ(storage.Get<int>(u"count"), 5);
    EXPECT_TRUE(qxWinRegOrCustomParamStorage(u"other", u"other", u"other").UsesRegistry());
}
