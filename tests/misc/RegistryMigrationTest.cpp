/*
 * Checks that values under two older keys move to Software\QX once and that a later run changes
 * nothing there. The registry lives in a file named by an environment variable, so that is set
 * before the first call.
 */
#include "misc/src/RegistryMigration.h"

#include "platform/Registry.h"

#include <cstdlib>
#include <gtest/gtest.h>

TEST(RegistryMigration, HappensOnce) {
    const std::string path = testing::TempDir() + "RegistryMigrationTest";
    setenv("QX_REGISTRY_FILE", path.c_str(), 1);
    misc::MigrateOldRegistryKeys();
    EXPECT_FALSE(platform::RegistryKeyExists(u"Software\\QX"));
    const auto write = [](const char16_t* key, char content) {
        platform::WriteRegistryValue(key, u"name", {platform::RegistryValue::Binary, {content}});
    };
    // Spells key and name in another case than the writer, so lookups must ignore case; 'x' means
    // no value.
    const auto read = [] {
        platform::RegistryValue value;
        return platform::ReadRegistryValue(u"software\\qx\\Product", u"NAME", value) ? value.bytes[0] : 'x';
    };
    write(u"Software\\Quenterra\\Product", 'a');
    // Both old keys hold the same value name; this one wins.
    write(u"Software\\Orvane\\Product", 'b');
    misc::MigrateOldRegistryKeys();
    EXPECT_EQ(read(), 'b');
    write(u"Software\\Orvane\\Product", 'c');
    misc::MigrateOldRegistryKeys();
    EXPECT_EQ(read(), 'b');
    // The key still has a subkey, which the plain delete refuses.
    EXPECT_FALSE(platform::DeleteRegistryKey(u"Software\\QX"));
    EXPECT_TRUE(misc::DeleteRegistryTree(u"Software\\QX"));
    EXPECT_EQ(read(), 'x');
    // Deleting a tree that is already gone counts as success.
    EXPECT_TRUE(misc::DeleteRegistryTree(u"Software\\QX"));
    std::remove(path.c_str());
    std::remove((path + ".lock").c_str());
}
