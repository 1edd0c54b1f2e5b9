#include "kernel/BpScene.h"

#include <algorithm>
#include <bit>
#include <cfloat>
#include <cmath>
#include <exception>
#include <memory>

// Orders the patterns of floats like their values; its own inverse.
static int32_t OrderedPattern(int32_t pattern) {
    return pattern ^ ((pattern >> 31) & INT32_MAX);
}

int32_t BP_EndpointKey(double coordinate, BP_EndpointKind kind) {
    if (std::isnan(coordinate)) coordinate = kind == BP_MAXIMUM ? FLT_MAX : -FLT_MAX;
    // Adding zero turns -0 into +0, which would sort apart otherwise.
    const float single = float(std::clamp<double>(coordinate, -FLT_MAX, FLT_MAX)) + 0.0f;
    return (OrderedPattern(std::bit_cast<int32_t>(single)) & ~1) | kind;
}

double BP_EndpointCoordinate(int32_t key) {
    return std::bit_cast<float>(OrderedPattern(key));
}

void BP_OverlapTally::makeRoomFor(size_t proxies) {
    if (proxies <= m_proxies.capacity() && proxies <= m_met.capacity()) return;
    m_proxies.reserve(2 * proxies);
    m_met.reserve(2 * proxies);
}

int BP_OverlapTally::add(BP_Proxy* proxy) {
    if (!proxy->tallied) {
        m_proxies.push_back(proxy);
        proxy->tallied = true;
    }
    return ++proxy->axesMet;
}

void BP_OverlapTally::remove(BP_Proxy* proxy) {
    if (proxy->axesMet > 0) --proxy->axesMet;
}

const std::vector<BP_Proxy*>& BP_OverlapTally::metOnAllAxes() {
    m_met.clear();
    for (BP_Proxy* proxy : m_proxies)
        if (proxy->axesMet == 3) m_met.push_back(proxy);
    std::sort(m_met.begin(), m_met.end());
    return m_met;
}

void BP_OverlapTally::clear() {
    for (BP_Proxy* proxy : m_proxies) {
        proxy->axesMet = 0;
        proxy->tallied = false;
    }
    m_proxies.clear();
}

static uint32_t FirstAbove(const BP_AxisList& list, int32_t key) {
    const auto above = [](int32_t k, const BP_EndpointEntry& entry) { return k < entry.key; };
    return uint32_t(std::upper_bound(list.begin(), list.end(), key, above) - list.begin());
}

uint32_t BP_StabQuery(const BP_AxisList& list, int axis, int32_t key, BP_OverlapTally& tally) {
    const uint32_t position = FirstAbove(list, key);
    uint32_t open = position > 0 ? list[position - 1].stabCount : 0;
    for (uint32_t i = position; open > 0;) {
        const BP_EndpointEntry& entry = list[--i];
        if (entry.kind() == BP_MINIMUM && entry.proxy->ends[axis][BP_MAXIMUM].key > key) {
            tally.add(entry.proxy);
            --open;
        }
    }
    return position;
}

BP_Range BP_RangeQuery(const BP_AxisList& list, int axis, int32_t low, int32_t high, BP_OverlapTally& tally) {
    const BP_Range range{BP_StabQuery(list, axis, low, tally), FirstAbove(list, high)};
    for (uint32_t i = range.low; i < range.high; ++i)
        if (list[i].kind() == BP_MINIMUM) tally.add(list[i].proxy);
    return range;
}

static void RewritePositions(const BP_AxisList& list, int axis, uint32_t first) {
    for (uint32_t i = first; i < list.size(); ++i) list[i].proxy->ends[axis][list[i].kind()].position = i;
}

// The list must have room for two more entries.
static void BP_InsertInterval(BP_AxisList& list, int axis, BP_Proxy* proxy, BP_OverlapTally& tally) {
    const int32_t low = proxy->ends[axis][BP_MINIMUM].key, high = proxy->ends[axis][BP_MAXIMUM].key;
    const BP_Range range = BP_RangeQuery(list, axis, low, high, tally);
    const uint32_t openBelow = range.low > 0 ? list[range.low - 1].stabCount : 0;
    const uint32_t openAbove = range.high > 0 ? list[range.high - 1].stabCount : 0;
    list.insert(list.begin() + range.high, {high, openAbove, proxy});
    list.insert(list.begin() + range.low, {low, openBelow + 1, proxy});
    for (uint32_t i = range.low + 1; i <= range.high; ++i) ++list[i].stabCount;
    RewritePositions(list, axis, range.low);
}

static void BP_RemoveInterval(BP_AxisList& list, int axis, const BP_Proxy* proxy, BP_OverlapTally& tally) {
    const BP_EndpointRef low = proxy->ends[axis][BP_MINIMUM], high = proxy->ends[axis][BP_MAXIMUM];
    for (uint32_t i = low.position + 1; i < high.position; ++i) --list[i].stabCount;
    list.erase(list.begin() + high.position);
    list.erase(list.begin() + low.position);
    RewritePositions(list, axis, low.position);
    BP_RangeQuery(list, axis, low.key, high.key, tally);
}

// Do two boxes meet on both axes other than the given one?
static bool BP_AxisOverlap(const BP_Proxy& a, const BP_Proxy& b, int exceptAxis) {
    for (int axis = 0; axis < 3; ++axis)
        if (axis != exceptAxis && (b.ends[axis][BP_MAXIMUM].key < a.ends[axis][BP_MINIMUM].key ||
                                   a.ends[axis][BP_MAXIMUM].key < b.ends[axis][BP_MINIMUM].key))
            return false;
    return true;
}

BP_Scene::BP_Scene(void* client, BP_OverlapCallback beginOverlap, BP_OverlapCallback endOverlap)
    : m_client(client), m_beginOverlap(beginOverlap), m_endOverlap(endOverlap) {
    m_tally.makeRoomFor(2); // most scenes hold one pair
}

// Keys of a box's ends on one axis. A box given inside out would tear the lists apart.
static std::array<int32_t, 2> IntervalKeys(double min, double max) {
    if (max < min) std::swap(min, max);
    return {BP_EndpointKey(min, BP_MINIMUM), BP_EndpointKey(max, BP_MAXIMUM)};
}

BP_Proxy* BP_Scene::createProxy(void* client, const double min[3], const double max[3]) {
    // All memory that this proxy can ever need is taken first, so that no later step can fail halfway.
    const size_t ends = m_lists[0].size() + 2;
    for (BP_AxisList& list : m_lists)
        if (list.capacity() < ends) list.reserve(2 * ends);
    m_tally.makeRoomFor(ends / 2);
    const size_t eventsOfOneMove = 3 * ends; // every end passes each other box once at most
    if (m_events.capacity() < eventsOfOneMove) m_events.reserve(2 * eventsOfOneMove);

    auto proxy = std::make_unique<BP_Proxy>();
    proxy->client = client;
    proxy->scene = this;
    for (int axis = 0; axis < 3; ++axis) {
        const auto keys = IntervalKeys(min[axis], max[axis]);
        for (int kind : {BP_MINIMUM, BP_MAXIMUM}) proxy->ends[axis][kind].key = keys[kind];
        BP_InsertInterval(m_lists[axis], axis, proxy.get(), m_tally);
    }
    noteTallied(m_beginOverlap, *proxy);
    try {
        reportEvents();
    } catch (...) {
        destroyProxy(proxy.release());
        throw;
    }
    return proxy.release();
}

void BP_Scene::destroyProxy(BP_Proxy* proxy) {
    const std::unique_ptr<BP_Proxy> owner(proxy);
    for (int axis = 0; axis < 3; ++axis) BP_RemoveInterval(m_lists[axis], axis, proxy, m_tally);
    noteTallied(m_endOverlap, *proxy);
    reportEvents();
}

void BP_Scene::setBBox(BP_Proxy& proxy, const double min[3], const double max[3]) {
    std::array<int32_t, 2> keys[3];
    bool moves = false;
    for (int axis = 0; axis < 3; ++axis) {
        keys[axis] = IntervalKeys(min[axis], max[axis]);
        for (int kind : {BP_MINIMUM, BP_MAXIMUM}) moves |= keys[axis][kind] != proxy.ends[axis][kind].key;
    }
    if (!moves)
        return; // only the thread that moves a proxy writes its keys, so no lock was needed to see this

    const std::lock_guard guard(m_lock);
    for (int axis = 0; axis < 3; ++axis) {
        // The minimum must stay below the maximum all the time.
        const bool maximumFirst = keys[axis][BP_MINIMUM] > proxy.ends[axis][BP_MAXIMUM].key;
        const BP_EndpointKind first = maximumFirst ? BP_MAXIMUM : BP_MINIMUM;
        const BP_EndpointKind second = maximumFirst ? BP_MINIMUM : BP_MAXIMUM;
        BP_MoveEndpoint(proxy, axis, first, keys[axis][first]);
        BP_MoveEndpoint(proxy, axis, second, keys[axis][second]);
    }
    reportEvents();
}

void BP_Scene::setSafetyMargin(const double margin[3]) {
    std::copy_n(margin, 3, m_safetyMargin.begin());
    m_hasSafetyMargin = margin[0] > 0 || margin[1] > 0 || margin[2] > 0;
}

// What an entry adds to the stab count of its place.
static uint32_t StabStep(const BP_EndpointEntry& entry) {
    return entry.kind() == BP_MINIMUM ? 1u : ~0u;
}

void BP_Scene::BP_MoveEndpoint(BP_Proxy& proxy, int axis, BP_EndpointKind kind, int32_t key) noexcept {
    BP_EndpointRef& ref = proxy.ends[axis][kind];
    BP_EndpointEntry* const entries = m_lists[axis].data();
    const uint32_t count = uint32_t(m_lists[axis].size());
    const BP_EndpointEntry moved{key, 0, &proxy};
    uint32_t i = ref.position;
    // Stab counts belong to the places: an exchange changes that of the lower place only.
    if (key > ref.key) {
        for (; i + 1 < count && key > entries[i + 1].key; ++i) {
            const BP_EndpointEntry& passed = entries[i + 1];
            entries[i] = {passed.key, passed.stabCount - StabStep(moved), passed.proxy};
            passed.proxy->ends[axis][passed.kind()].position = i;
            BP_ExchangeEndpoints(moved, entries[i], axis);
        }
    } else {
        for (; i > 0 && entries[i - 1].key > key; --i) {
            const BP_EndpointEntry passed = entries[i - 1];
            entries[i - 1].stabCount = entries[i].stabCount - StabStep(passed);
            entries[i] = {passed.key, entries[i].stabCount, passed.proxy};
            passed.proxy->ends[axis][passed.kind()].position = i;
            BP_ExchangeEndpoints(entries[i], moved, axis);
        }
    }
    entries[i] = {key, entries[i].stabCount, &proxy};
    ref = {key, i};
}

void BP_Scene::BP_ExchangeEndpoints(const BP_EndpointEntry& upper, const BP_EndpointEntry& lower,
                                    int axis) noexcept {
    if (upper.kind() == lower.kind() || !BP_AxisOverlap(*upper.proxy, *lower.proxy, axis)) return;
    m_events.push_back({upper.kind() == BP_MAXIMUM ? m_beginOverlap : m_endOverlap, upper.proxy->client,
                        lower.proxy->client});
}

void BP_Scene::noteTallied(BP_OverlapCallback report, const BP_Proxy& proxy) {
    for (const BP_Proxy* other : m_tally.metOnAllAxes())
        m_events.push_back({report, proxy.client, other->client});
    m_tally.clear();
}

// A client that misses one of the reports would keep a pair for ever, so an exception waits for the rest.
void BP_Scene::reportEvents() {
    std::exception_ptr failure;
    for (const OverlapEvent& event : m_events) {
        try {
            event.report(m_client, event.client1, event.client2);
        } catch (...) {
            if (!failure) failure = std::current_exception();
        }
    }
    m_events.clear();
    if (failure) std::rethrow_exception(failure);
}
