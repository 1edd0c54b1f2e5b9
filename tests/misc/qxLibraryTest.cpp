/*
 * Uses the C math library to check how qxLibrary loads libraries, finds symbols and words its
 * errors, and then checks that a qxVelmoraLibrary releases its object once.
 */
#include "misc/src/qxException.h"
#include "misc/src/qxVelmoraLibrary.h"

#include <gtest/gtest.h>

TEST(qxLibrary, FindsFunctions) {
    void* const library = qxLibrary::Load(u"libm.so.6");
    const auto cosine = reinterpret_cast<double (*)(double)>(qxLibrary::GetSymbol(library, "cos"));
    EXPECT_EQ(cosine(0), 1);
    const auto messageOf = [](auto action) {
        try {
            action();
        } catch (const misc::qxException& e) {
            return misc::ToAnsi(e.GetMessage());
        }
        // Without an exception the text is empty, so the searches below fail instead of passing by
        // accident.
        return std::string();
    };
    EXPECT_EQ(
        messageOf([&] {
            // The text of the system follows the last colon and can vary, so only the beginning is
            // compared.
            qxLibrary::GetSymbol(library, "no_such_function");
        }).find("Symbol \"no_such_function\" could not be loaded from the library!\nLast error message: "),
        0u);
    EXPECT_EQ(messageOf([] {
                  qxLibrary::Load(u"missing.so");
              }).find("The library \"missing.so\" could not be loaded!\nLast error message: "),
              0u);
    EXPECT_EQ(qxLibrary::TryLoad(u"C:\\missing.dll"), nullptr);
    EXPECT_TRUE(qxLibrary::FreeLibrary(library));
    EXPECT_FALSE(qxLibrary::FreeLibrary(nullptr));
}

TEST(qxLibrary, HoldersFreeTheirObjectOnce) {
    static int freed;
    // A static keeps its value when the tests are repeated in one process.
    freed = 0;
    {
        // The empty holder has no function to call, and its destructor must cope with that.
        qxVelmoraLibrary empty, holder;
        holder.module = qxLibrary::Load(u"libm.so.6");
        holder.FreeVelmora = [](void* object) { ++*static_cast<int*>(object); };
        holder.object = &freed;
    }
    EXPECT_EQ(freed, 1);
}
