#pragma once
#include "kernel/DtKernel.h"

#include <array>
#include <cstdint>
#include <mutex>
#include <vector>

enum BP_EndpointKind : int32_t { BP_MINIMUM = 0, BP_MAXIMUM = 1 };

// A box end as one ordered integer: the coordinate in single precision, rounded outwards so that the lowest
// bit is free for the kind. At equal coordinates a minimum comes before every maximum, so touching boxes
// overlap.
int32_t BP_EndpointKey(double coordinate, BP_EndpointKind kind);
double BP_EndpointCoordinate(int32_t key);

// One place in the sorted list of an axis.
struct BP_EndpointEntry {
    int32_t key;
    uint32_t stabCount; // intervals open just after this place
    BP_Proxy* proxy;

    BP_EndpointKind kind() const { return BP_EndpointKind(key & 1); }
};
using BP_AxisList = std::vector<BP_EndpointEntry>;

// The way back from a proxy to one of its ends.
struct BP_EndpointRef {
    int32_t key;
    uint32_t position;
};

struct BP_Proxy {
    BP_EndpointRef ends[3][2]; // by axis and kind
    void* client;
    BP_Scene* scene;
    int axesMet = 0; // both belong to the scene's BP_OverlapTally
    bool tallied = false;
};

// Counts for each proxy on how many axes a query meets it. Empty between any two operations of a scene.
class BP_OverlapTally {
public:
    void makeRoomFor(size_t proxies);
    int add(BP_Proxy* proxy);
    void remove(BP_Proxy* proxy);
    const std::vector<BP_Proxy*>& metOnAllAxes();
    void clear();

private:
    std::vector<BP_Proxy*> m_proxies, m_met;
};

// Follows moving boxes and reports when two of them begin and end to overlap. Different proxies may be moved
// from different threads; nothing else of one scene may run at the same time.
struct BP_Scene {
    BP_Scene(void* client, BP_OverlapCallback beginOverlap, BP_OverlapCallback endOverlap);

    BP_Proxy* createProxy(void* client, const double min[3], const double max[3]);
    void destroyProxy(BP_Proxy* proxy);
    void setBBox(BP_Proxy& proxy, const double min[3], const double max[3]);

    // Kept for the owners of the boxes; the broad phase itself doesn't grow any.
    void setSafetyMargin(const double margin[3]);
    const std::array<double, 3>& safetyMargin() const { return m_safetyMargin; }
    bool hasSafetyMargin() const { return m_hasSafetyMargin; }

    void* rayCast(BP_RayCallback callback, void* clientData, const double source[3], const double target[3],
                  double* maxParam);
    void* boxCast(BP_BoxCallback callback, void* clientData, const double lo[3], const double hi[3],
                  const double source[3], const double target[3]);

private:
    struct OverlapEvent {
        BP_OverlapCallback report;
        void *client1, *client2;
    };

    void BP_MoveEndpoint(BP_Proxy& proxy, int axis, BP_EndpointKind kind, int32_t key) noexcept;
    void BP_ExchangeEndpoints(const BP_EndpointEntry& upper, const BP_EndpointEntry& lower,
                              int axis) noexcept;
    void noteTallied(BP_OverlapCallback report, const BP_Proxy& proxy);
    void reportEvents();

    void* m_client;
    BP_OverlapCallback m_beginOverlap, m_endOverlap;
    BP_AxisList m_lists[3];
    BP_OverlapTally m_tally;
    std::vector<OverlapEvent> m_events; // of the running operation
    std::array<double, 3> m_safetyMargin{};
    bool m_hasSafetyMargin = false;
    std::mutex m_lock; // held while a box moves
};

// Both tally the proxies that they find and return places in the list: the first one above the coordinate.
uint32_t BP_StabQuery(const BP_AxisList& list, int axis, int32_t key, BP_OverlapTally& tally);
struct BP_Range {
    uint32_t low, high;
};
BP_Range BP_RangeQuery(const BP_AxisList& list, int axis, int32_t low, int32_t high, BP_OverlapTally& tally);
