/*
 * Checks how axis moves compare, how the list that stores them behaves, and how a memory pool
 * opens and gives back arenas. The list is filled in a thread that has ended before it is read, so
 * its nodes must not depend on that thread.
 */
#include "toolpath/qxAxisMove.h"

#include <gtest/gtest.h>
#include <thread>

static qxAxisMove MakeMove(std::initializer_list<float> values) {
    qxAxisMove move(std::uint16_t(values.size()));
    std::copy(values.begin(), values.end(), move.GetAxisValues().begin());
    return move;
}

TEST(qxAxisMove, ComparesValues) {
    qxAxisMove move = MakeMove({1, 2.5});
    EXPECT_EQ(move.AxisValuesToString(), qxstring(u"[0:1.000, 1:2.500, ]"));
    // Values 5e-7 apart still count as equal, values 2e-6 apart don't.
    EXPECT_EQ(move, MakeMove({1.0000005f, 2.5}));
    EXPECT_FALSE(move == MakeMove({1.000002f, 2.5}));
    qxAxisMove other(move);
    const auto attribute = [](float x) {
        auto arc = misc::MakeAuto<qxArcAttribute>();
        arc->SetFirstValue(x);
        return qxAxisMove::Attributes{arc};
    };
    move.SetAttributes(attribute(1));
    EXPECT_FALSE(move == other);
    other.SetAttributes(attribute(1.0000001f));
    EXPECT_EQ(move, other);
    other.SetAttributes({misc::MakeAuto<qxThreadAttribute>()});
    EXPECT_FALSE(move == other);
    EXPECT_EQ(qxShortestPathRotationAttribute({u"A", u"", u" "}).GetNames(),
              (std::list<qxstring>{u"A", u" "}));
}

TEST(qxAxisMove, ListsMayChangeThreads) {
    auto list = std::make_unique<qxMemoryPoolList>();
    std::thread([&] {
        // The list made outside is destroyed in this thread, and the new one outlives it.
        list = std::make_unique<qxMemoryPoolList>();
        for (int i = 0; i < 6000; ++i) list->PushBackChecked(MakeMove({float(i), 0}));
    }).join();
    // The moves in the list have two values each, so one with a single value is refused.
    EXPECT_THROW(list->PushBackChecked(MakeMove({1})), misc::qxException);
    const qxMemoryPoolList copy(*list);
    EXPECT_EQ(copy, *list);
    EXPECT_EQ(copy.GetCount(), 6000u);
    list->Insert(list->GetHead()->next, MakeMove({7, 7}));
    // The new node went in before the given one and is now the second.
    EXPECT_EQ(*list->GetHead()->next->move.GetAxisValues().begin(), 7);
    EXPECT_EQ(list->Erase(list->GetTail()), nullptr);
    list->Erase(list->GetHead());
    EXPECT_EQ(*list->GetHead()->move.GetAxisValues().begin(), 7);
    EXPECT_FALSE(copy == *list);
}

TEST(qxMemoryPool, ReturnsEmptyArenas) {
    misc::qxMemoryPool pool(104, 0x40000);
    std::vector<void*> nodes;
    // 262144 / 104 gives 2520 whole nodes. The count is read before each call, so it is still 1
    // ahead of the 2521st node, which opens the second arena.
    for (int i = 0; i < 2521; ++i) {
        EXPECT_EQ(pool.GetArenasCount(), i > 0);
        nodes.push_back(pool.Alloc(104));
    }
    EXPECT_EQ(pool.GetArenasCount(), 2u);
    for (void* const node : nodes) pool.Free(node);
    // One arena is kept although it is empty.
    EXPECT_EQ(pool.GetArenasCount(), 1u);
    int other;
    EXPECT_THROW(pool.Free(&other), misc::qxException);
    EXPECT_THROW(pool.Alloc(105), misc::qxException);
}
