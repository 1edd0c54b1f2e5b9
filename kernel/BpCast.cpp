#include "kernel/BpScene.h"

#include <algorithm>
#include <limits>

static constexpr double NoEvent = std::numeric_limits<double>::infinity();

namespace {

// Empties the tally however a cast ends.
struct TallyGuard {
    BP_OverlapTally& tally;
    ~TallyGuard() { tally.clear(); }
};

// Follows one point of a motion through the sorted lists: every box end that it passes is an event.
class EventStream {
public:
    EventStream(const BP_AxisList (&lists)[3], const double source[3], const double direction[3],
                const uint32_t position[3])
        : m_lists(lists) {
        for (int axis = 0; axis < 3; ++axis) {
            m_source[axis] = source[axis];
            m_direction[axis] = direction[axis];
            m_position[axis] = position[axis];
            m_next[axis] = BP_NextEvent(axis);
        }
        chooseAxis();
    }

    int axis() const { return m_axis; }
    double parameter() const { return m_next[m_axis]; }
    bool forwards() const { return m_direction[m_axis] >= 0; }
    const BP_EndpointEntry& passed() const {
        return m_lists[m_axis][forwards() ? m_position[m_axis] - 1 : m_position[m_axis]];
    }
    void advance() {
        m_next[m_axis] = BP_NextEvent(m_axis);
        chooseAxis();
    }

private:
    double BP_NextEvent(int axis) {
        const double d = m_direction[axis];
        const BP_AxisList& list = m_lists[axis];
        uint32_t& position = m_position[axis];
        if (d > 0 && position < list.size())
            return (BP_EndpointCoordinate(list[position++].key) - m_source[axis]) / d;
        if (d < 0 && position > 0) return (BP_EndpointCoordinate(list[--position].key) - m_source[axis]) / d;
        return NoEvent;
    }

    // Of events at the same parameter the one on the higher axis comes first.
    void chooseAxis() {
        m_axis = m_next[1] <= m_next[0] ? 1 : 0;
        if (m_next[2] <= m_next[m_axis]) m_axis = 2;
    }

    const BP_AxisList (&m_lists)[3];
    double m_source[3], m_direction[3], m_next[3];
    uint32_t m_position[3];
    int m_axis = 0;
};

} // namespace

void* BP_Scene::rayCast(BP_RayCallback callback, void* clientData, const double source[3],
                        const double target[3], double* maxParam) {
    const TallyGuard guard{m_tally};
    double direction[3];
    uint32_t position[3];
    for (int axis = 0; axis < 3; ++axis) {
        direction[axis] = target[axis] - source[axis];
        position[axis] = BP_StabQuery(m_lists[axis], axis, BP_EndpointKey(source[axis], BP_MINIMUM), m_tally);
    }

    void* result = nullptr;
    const auto meet = [&](const BP_Proxy* proxy) {
        if (callback(clientData, proxy->client, source, target, maxParam)) result = proxy->client;
    };
    for (const BP_Proxy* proxy : m_tally.metOnAllAxes()) meet(proxy);

    for (EventStream ray(m_lists, source, direction, position); ray.parameter() < *maxParam; ray.advance()) {
        const BP_EndpointEntry& end = ray.passed();
        const bool enters = end.kind() == (ray.forwards() ? BP_MINIMUM : BP_MAXIMUM);
        if (!enters)
            m_tally.remove(end.proxy);
        else if (m_tally.add(end.proxy) == 3)
            meet(end.proxy);
    }
    return result;
}

void* BP_Scene::boxCast(BP_BoxCallback callback, void* clientData, const double lo[3], const double hi[3],
                        const double source[3], const double target[3]) {
    const TallyGuard guard{m_tally};
    double direction[3], lowFace[3], highFace[3];
    uint32_t lowPosition[3], highPosition[3];
    for (int axis = 0; axis < 3; ++axis) {
        direction[axis] = target[axis] - source[axis];
        lowFace[axis] = source[axis] + lo[axis];
        highFace[axis] = source[axis] + hi[axis];
        const BP_Range range = BP_RangeQuery(m_lists[axis], axis, BP_EndpointKey(lowFace[axis], BP_MINIMUM),
                                             BP_EndpointKey(highFace[axis], BP_MAXIMUM), m_tally);
        lowPosition[axis] = range.low;
        highPosition[axis] = range.high;
    }

    void* result = nullptr;
    const auto meet = [&](const BP_Proxy* proxy) {
        if (callback(clientData, proxy->client, source, target)) result = proxy->client;
    };
    for (const BP_Proxy* proxy : m_tally.metOnAllAxes()) meet(proxy);

    EventStream low(m_lists, lowFace, direction, lowPosition);
    EventStream high(m_lists, highFace, direction, highPosition);
    while (std::min(low.parameter(), high.parameter()) < 1) {
        const bool isHigh = high.parameter() <= low.parameter();
        EventStream& face = isHigh ? high : low;
        const BP_EndpointEntry& end = face.passed();
        // The leading face enters boxes at their near ends, the trailing face leaves them at their far ends.
        const bool counts = end.kind() == (isHigh ? BP_MINIMUM : BP_MAXIMUM);
        const bool enters = isHigh == face.forwards();
        if (counts && !enters)
            m_tally.remove(end.proxy);
        else if (counts && m_tally.add(end.proxy) == 3)
            meet(end.proxy);
        face.advance();
    }
    return result;
}
