#pragma once
#include "kernel/DtReport.h"

#include <unordered_map>
#include <vector>

struct DT_Response {
    DT_ResponseCallback callback;
    uint32_t type;
    void* clientData;
};

struct DT_ResponseList {
    void add(const DT_Response&); // not one without a type
    void add(const DT_ResponseList&);
    void remove(DT_ResponseCallback);
    // Until one of them returns something else than zero.
    int call(void* client1, void* client2, const DT_ContactData&) const;

    std::vector<DT_Response> responses;
    uint32_t type = DT_NO_RESPONSE; // the largest of its members
};

// The responses of every pair of classes, merged when they are added. Objects are known by their handles
// only.
struct DT_RespTable {
    uint32_t DT_GenResponseClass();
    void addDefault(const DT_Response&);
    void removeDefault(DT_ResponseCallback);
    void addForClass(uint32_t cls, const DT_Response&);
    void removeForClass(uint32_t cls, DT_ResponseCallback);
    DT_ResponseList* findPair(uint32_t class1, uint32_t class2); // null for a class that doesn't exist

    struct Found {
        const DT_ResponseList* list; // an empty one when an object has no class
        uint32_t class1, class2;
    };
    Found find(const DT_Object* object1, const DT_Object* object2) const;

    std::unordered_map<const DT_Object*, uint32_t> classes;

private:
    template<class Function> void forPairsOf(uint32_t cls, Function);

    std::vector<std::vector<DT_ResponseList>> m_pairs; // row i: the pairs (i, j) with j <= i
    std::vector<DT_ResponseList> m_classes;
    DT_ResponseList m_default;
};
