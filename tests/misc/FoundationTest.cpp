/*
 * Checks the base layer: strings, shared pointers, atomic operations and exceptions. Strings are
 * converted between UTF-8 and UTF-16, compared and trimmed. The pointer tests count living nodes,
 * so an object destroyed too early, too late or twice changes the number. The exceptions are
 * chained, cloned and raised again. In the end they are carried out of a parallel loop by an
 * object that keeps the first one.
 */
#include "misc/src/qxParallelError.h"
#include "misc/src/qxmiscException.h"

#include <gtest/gtest.h>
#include <stdexcept>
#include <thread>
#include <typeinfo>

using misc::qxAutoPointer;
using misc::qxstring;

namespace {

TEST(qxstring, ConvertsUtf8) {
    // Characters of one, two, three and four bytes; the last becomes a surrogate pair in UTF-16.
    const qxstring text("a\xC3\xA4\xE2\x82\xAC\xF0\x9F\x98\x80");
    EXPECT_EQ(text.Text(), u"a\u00E4\u20AC\U0001F600");
    EXPECT_EQ(misc::ToAnsi(text), "a\xC3\xA4\xE2\x82\xAC\xF0\x9F\x98\x80");
    // In turn: a sequence cut short, an overlong form, an encoded surrogate, a value beyond
    // U+10FFFF and a stray continuation byte. One flaw empties the whole text, including the valid
    // a in front.
    for (const char* invalid : {"a\xC3", "\xC0\x80", "\xED\xA0\x80", "\xF5\x80\x80\x80", "\x80"})
        EXPECT_EQ(qxstring(invalid), qxstring()) << invalid;
    // A lone surrogate has no UTF-8 form and turns into a question mark.
    EXPECT_EQ(misc::ToAnsi(qxstring(u"a\xD800"
                                    u"b")),
              "a?b");
    EXPECT_EQ(qxstring(static_cast<const char*>(nullptr)), qxstring());
    // A signed char E4 is -28, and widening it to 16 bits keeps the sign, hence FFE4.
    EXPECT_EQ(qxstring('\xE4').Text(), std::u16string(1, 0xFFE4));
}

TEST(qxstring, OrdersHashesAndTrims) {
    EXPECT_LT(qxstring("abc"), qxstring("abd"));
    EXPECT_LT(qxstring("abc"), qxstring("abcd"));
    // Characters compare as unsigned; as signed 16-bit numbers, 8000 would come before 7FFF.
    EXPECT_LT(qxstring(u"\x7FFF"), qxstring(u"\x8000"));
    EXPECT_EQ(misc::HashWideString(u""), 0u);
    EXPECT_NE(misc::HashWideString(u"ab"), misc::HashWideString(u"ba"));
    qxstring number("1.500"), zeros("000");
    misc::TrimRight(number, "0");
    misc::TrimRight(zeros, "0");
    EXPECT_EQ(number, qxstring("1.5"));
    EXPECT_EQ(zeros, qxstring());
}

// Counts itself in and out through a reference, so the counter must outlive the nodes. The virtual
// destructor lets a Leaf be destroyed through a pointer to Node.
struct Node {
    explicit Node(int& alive) : alive(alive) { ++alive; }
    virtual ~Node() { --alive; }
    int& alive;
    qxAutoPointer<Node> next;
};
struct Leaf : Node {
    using Node::Node;
};

TEST(qxAutoPointer, SharesAndDestroysThroughTheBase) {
    int alive = 0;
    {
        qxAutoPointer<Leaf> leaf(new Leaf(alive));
        qxAutoPointer<Node> node = leaf;
        EXPECT_EQ(leaf.UseCount(), 2u);
        leaf = {};
        EXPECT_EQ(alive, 1);
        // The detour through a reference makes this a self-assignment, which must not release the
        // object.
        qxAutoPointer<Node>& self = node;
        node = self;
        EXPECT_EQ(node.UseCount(), 1u);
    }
    EXPECT_EQ(alive, 0);
}

struct DeclaredOnly;
// At this point the class is merely declared. Copying and releasing must therefore work without
// seeing its destructor.
qxAutoPointer<DeclaredOnly> CopyDeclaredOnly(const qxAutoPointer<DeclaredOnly>& pointer) {
    qxAutoPointer<DeclaredOnly> copy(pointer);
    return copy;
}
struct DeclaredOnly : Node {
    using Node::Node;
};

TEST(qxAutoPointer, NeedsNoDefinitionToCopyAndDestroy) {
    int alive = 0;
    CopyDeclaredOnly(misc::MakeAuto<DeclaredOnly>(alive));
    EXPECT_EQ(alive, 0);
}

TEST(qxAutoPointer, AdvancesAlongItsOwnObject) {
    int alive = 0;
    qxAutoPointer<Node> p(new Node(alive));
    p->next = qxAutoPointer<Node>(new Node(alive));
    // Releasing the first node destroys the very pointer that is being assigned from. The second
    // node has to be secured before the first is let go; then exactly one stays alive.
    p = p->next;
    EXPECT_EQ(alive, 1);
}

TEST(qxAutoPointer, EmptyOnesThrow) {
    const qxAutoPointer<Node> empty(static_cast<Node*>(nullptr));
    EXPECT_FALSE(empty);
    try {
        empty->alive = 1;
        FAIL();
    } catch (const qxException& e) {
        EXPECT_EQ(e.GetMessage(), qxstring("Accessing QX_NULL pointer"));
    }
}

TEST(qxAutoPointer, ReleasedObjectsOutliveIt) {
    int alive = 0;
    Node node(alive);
    { const auto pointer = misc::WrapUnowned(node); }
    EXPECT_EQ(alive, 1);

    Node* released = nullptr;
    {
        auto pointer = misc::MakeAuto<Node>(alive);
        released = pointer.ReleaseOwnership();
        // Giving up ownership doesn't empty the pointer or change its count, but the caller now
        // has to delete the object.
        EXPECT_EQ(pointer.UseCount(), 1u);
    }
    EXPECT_EQ(alive, 2);
    delete released;
}

TEST(qxAutoPointer, CastsShareTheObject) {
    int alive = 0;
    qxAutoPointer<Node> leaf(new Leaf(alive)), node(new Node(alive));
    const qxAutoPointer<Leaf> cast(leaf, dynamic_cast<Leaf*>(leaf.Get()));
    // The cast yields null, so the result is empty and takes no share: the count of node stays at
    // 1.
    const qxAutoPointer<Leaf> failed(node, dynamic_cast<Leaf*>(node.Get()));
    EXPECT_EQ(leaf.UseCount(), 2u);
    EXPECT_EQ(cast, leaf);
    EXPECT_FALSE(failed);
    EXPECT_EQ(node.UseCount(), 1u);
}

TEST(Atomics, ReturnTheStatedValues) {
    std::uint32_t word = 5;
    // The new value comes before the expected one. The word is 5, not 4, so it stays; the next
    // call finds 5 and stores 7. Both return what was there before.
    EXPECT_EQ(misc::AtomicCompareExchange32(word, 7, 4), 5u);
    EXPECT_EQ(misc::AtomicCompareExchange32(word, 7, 5), 5u);
    EXPECT_EQ(misc::AtomicExchange32(word, 1), 7u);
    // Adding returns the old value, 1, and leaves 3. Incrementing and decrementing return the new
    // one, 4 and then 3.
    EXPECT_EQ(misc::AtomicAdd32(word, 2), 1u);
    EXPECT_EQ(misc::AtomicIncrement32(word), 4u);
    EXPECT_EQ(misc::AtomicDecrement32(word), 3u);
}

TEST(qxAutoPointer, CountsCopiesOfManyThreads) {
    int alive = 0;
    qxAutoPointer<Node> shared(new Node(alive));
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([&shared] {
            // The threads share nothing but the count, which each round raises and lowers again. A
            // lost update would leave it different from 1 or destroy the node early.
            for (int i = 0; i < 20000; ++i) {
                qxAutoPointer<Node> copy(shared), other;
                other = copy;
            }
        });
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(shared.UseCount(), 1u);
    EXPECT_EQ(alive, 1);
}

TEST(qxException, FlattensItsCauses) {
    // The chain runs from the outside in: first was caused by second, and second by third.
    const qxException third(3, "third"), second(2, "second", &third), first(1, "first", &second);
    EXPECT_EQ(first.GetFullMessage(), qxstring("first:\nsecond:\n third"));
    // The search for a code includes the causes, and the list of inner exceptions is flat: second
    // and third, without first itself.
    EXPECT_TRUE(first.HasErrorCode(3));
    EXPECT_FALSE(first.HasErrorCode(4));
    ASSERT_EQ(first.GetInnerExceptions().size(), 2u);
}

TEST(qxException, DerivedOnesKeepTheirTypeAndText) {
    using Index = misc::qxIdxRangeException<std::uint64_t>;
    const qxAutoPointer<qxException> copy = Index(2, 5).Clone();
    EXPECT_EQ(copy->GetMessage(), qxstring("Index out of bounds. Max index accepted: 2, index given: 5."));
    // Raising the clone through its base must throw the derived type again.
    EXPECT_THROW(copy->Raise(), Index);

    // The arguments are lowest, highest and given value, then the decimals for the text. The 0 in
    // the next line nevertheless prints six of them.
    const misc::qxRangeException<double> above(0, 10, 11, 2), within(0, 10, 5, 2);
    const misc::qxRangeException<float> below(0, 10, -1, 0);
    EXPECT_EQ(below.GetKind(), 1u);
    EXPECT_EQ(below.GetMessage(),
              qxstring("Given value (-1.000000) is less than allowed min value (0.000000)"));
    EXPECT_EQ(above.GetKind(), 0u);
    EXPECT_EQ(above.GetMessage(), qxstring("Given value (11.00) is greater than allowed max value (10.00)"));
    EXPECT_EQ(within.GetMessage(), qxstring("Given value (5.00) is out of range (0.00 , 10.00)"));

    EXPECT_EQ(misc::qxMathException("x", 3).GetErrorCode(), 7104u);
    // A kind without a text of its own still yields a message that names its origin.
    EXPECT_EQ(misc::qxMathException("x", 12).GetMessage(),
              qxstring("Undefined MATH EXCEPTION TYPE!!! Please review qxMathException: x"));
    EXPECT_EQ(misc::qxMemoryException::OfDeallocation(4096).GetMessage(),
              qxstring("Deallocation of memory at address 4096 failed."));
}

TEST(qxmiscException, TakesItsTextFromTheTable) {
    const qxException cause(1, "cause");
    const qxmiscException known(qxmiscException::EndOfInputStream, &cause), unknown(7102);
    EXPECT_EQ(known.GetFullMessage(), qxstring("Unexpected end of input stream!:\ncause"));
    EXPECT_EQ(known.GetErrorCode(), 10012u);
    EXPECT_EQ(unknown.GetMessage(), qxstring("Unknown error."));
    // A code that the table doesn't know is kept, even though its text is a general one.
    EXPECT_EQ(unknown.GetErrorCode(), 7102u);
    EXPECT_THROW(known.Clone()->Raise(), qxmiscException);
}

TEST(qxParallelError, BringsTheFirstErrorOutOfTheRegion) {
    misc::qxParallelError error;
    // Without a captured error, nothing is thrown.
    EXPECT_NO_THROW(error.Rethrow());

    std::atomic<int> thrown = 0;
#pragma omp parallel for num_threads(4)
    for (int i = 0; i < 100; ++i) {
        try {
            ++thrown;
            throw qxmiscException(qxmiscException::UserBreak);
        } catch (...) {
            error.Capture();
        }
    }
    EXPECT_EQ(thrown, 100);
    try {
        error.Rethrow();
        FAIL();
    } catch (const qxException& e) {
        // The error comes out as a plain qxException, not as the type that was thrown; the
        // original code is still found in it.
        EXPECT_EQ(typeid(e), typeid(qxException));
        EXPECT_TRUE(e.HasErrorCode(qxmiscException::UserBreak));
    }

    // The same object is used again, so the rethrow above must have cleared it. The earlier of the
    // two errors wins, and a standard exception comes out with its own type.
    for (const bool first : {true, false}) {
        try {
            if (first) throw std::length_error("first");
            throw qxException(2, "second");
        } catch (...) {
            error.Capture();
        }
    }
    EXPECT_THROW(error.Rethrow(), std::length_error);
}

} // namespace
