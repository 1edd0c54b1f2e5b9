#pragma once
#include "kernel/BpScene.h"
#include "kernel/DtObject.h"
#include "kernel/DtRespTable.h"

#include <map>

// A set of objects. Its broad phase keeps the pairs whose boxes overlap, each grown by half the safety
// distance. An object that moves tells no scene: each takes over the boxes before it answers, so that the
// many scenes of a machine do so on the threads that test them.
struct DT_Scene {
    DT_Scene();

    void addObject(DT_Object&);
    void removeObject(DT_Object&);
    void setSafetyDistance(const DT_Vec3&);
    uint32_t test(const DT_RespTable&);
    void takeOverBoxes();

    void DT_BeginOverlap(DT_Object*, DT_Object*);
    void DT_EndOverlap(DT_Object*, DT_Object*);

    BP_Scene broadPhase;
    bool earlyOut = false;
    // Whether a safety distance that differs between the axes means those of the world. Otherwise they are
    // those of a pair's complex object, or of the one that was created first.
    bool measuresInWorld = false;

private:
    int DT_TestEncounter(DT_Encounter&, const DT_RespTable&, const DT_Vec3& safetyDistance, uint32_t& count);

    struct Entry {
        DT_Object* object;
        BP_Proxy* proxy;
        uint32_t boxCount; // of the object when its box was taken over
    };
    std::vector<Entry> m_entries;
    std::map<std::pair<uint32_t, uint32_t>, DT_Encounter> m_encounters; // by the objects' numbers
    DT_Vec3 m_halfSafetyDistance;
};
