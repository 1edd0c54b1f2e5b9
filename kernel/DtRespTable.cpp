/*
 * Keeps one merged list of callbacks for every pair of response classes, so that a pair test needs
 * a lookup and no merging. Defaults and class responses are stored apart as well, because a class
 * generated later has to receive them; a pair response lives in its pair's list alone. Objects
 * reach a list by way of the class set for their handle. A class must be generated before
 * responses can be added to it.
 */
#include "kernel/DtRespTable.h"

#include <algorithm>

void DT_ResponseList::add(const DT_Response& response) {
    if (response.type == DT_NO_RESPONSE) return;
    responses.push_back(response);
    // The largest type selects the test that a scene runs for the pair, so it's kept current here.
    type = std::max(type, response.type);
}

void DT_ResponseList::add(const DT_ResponseList& others) {
    for (const DT_Response& response : others.responses) add(response);
}

// Takes out one entry, the earliest with this callback, whatever its type and client data. A
// callback that was added twice stays once.
void DT_ResponseList::remove(DT_ResponseCallback callback) {
    const auto found = std::find_if(responses.begin(), responses.end(),
                                    [callback](const DT_Response& r) { return r.callback == callback; });
    if (found == responses.end()) return;
    responses.erase(found);
    // The removed entry may have been the largest, so the maximum is found afresh; an emptied list
    // falls back to no response.
    type = DT_NO_RESPONSE;
    for (const DT_Response& response : responses) type = std::max(type, response.type);
}

int DT_ResponseList::call(void* client1, void* client2, const DT_ContactData& contact) const {
    int result = 0;
    for (size_t i = 0; i < responses.size() && result == 0; ++i)
        result = responses[i].callback(responses[i].clientData, client1, client2, &contact);
    return result;
}

// The new row has cls + 1 lists, for the pairs with each older class and with itself: class 2 gets
// (2, 0), (2, 1) and (2, 2). Only the responses of class j are merged in besides the defaults,
// since the new class has none of its own yet.
uint32_t DT_RespTable::DT_GenResponseClass() {
    const uint32_t cls = uint32_t(m_classes.size());
    m_classes.emplace_back();
    std::vector<DT_ResponseList>& row = m_pairs.emplace_back(cls + 1);
    for (uint32_t j = 0; j <= cls; ++j) {
        row[j].add(m_default);
        row[j].add(m_classes[j]);
    }
    return cls;
}

DT_ResponseList* DT_RespTable::findPair(uint32_t class1, uint32_t class2) {
    // A pair is stored once, under the larger number: classes 1 and 3 in either order lead to
    // m_pairs[3][1].
    const auto [low, high] = std::minmax(class1, class2);
    return high < m_pairs.size() ? &m_pairs[high][low] : nullptr;
}

template<class Function> void DT_RespTable::forPairsOf(uint32_t cls, Function function) {
    for (uint32_t other = 0; other < m_classes.size(); ++other) function(*findPair(cls, other));
}

void DT_RespTable::addDefault(const DT_Response& response) {
    m_default.add(response);
    for (auto& row : m_pairs)
        for (DT_ResponseList& list : row) list.add(response);
}

void DT_RespTable::removeDefault(DT_ResponseCallback callback) {
    m_default.remove(callback);
    for (auto& row : m_pairs)
        for (DT_ResponseList& list : row) list.remove(callback);
}

void DT_RespTable::addForClass(uint32_t cls, const DT_Response& response) {
    if (cls >= m_classes.size()) return;
    m_classes[cls].add(response);
    forPairsOf(cls, [&](DT_ResponseList& list) { list.add(response); });
}

void DT_RespTable::removeForClass(uint32_t cls, DT_ResponseCallback callback) {
    if (cls >= m_classes.size()) return;
    m_classes[cls].remove(callback);
    forPairsOf(cls, [&](DT_ResponseList& list) { list.remove(callback); });
}

DT_RespTable::Found DT_RespTable::find(const DT_Object* object1, const DT_Object* object2) const {
    static const DT_ResponseList none;
    const auto first = classes.find(object1), second = classes.find(object2);
    if (first == classes.end() || second == classes.end()) return {&none, 0, 0};
    const auto [low, high] = std::minmax(first->second, second->second);
    // A class can be set on an object without having been generated, so the row is checked before
    // it's read.
    if (high >= m_pairs.size()) return {&none, 0, 0};
    return {&m_pairs[high][low], first->second, second->second};
}

DT_RespTable* DT_CreateRespTable() {
    return new DT_RespTable;
}
void DT_DestroyRespTable(DT_RespTable* table) {
    delete table;
}
uint32_t DT_GenResponseClass(DT_RespTable* table) {
    return table->DT_GenResponseClass();
}
void DT_SetResponseClass(DT_RespTable* table, DT_Object* object, uint32_t cls) {
    table->classes[object] = cls;
}
void DT_ClearResponseClass(DT_RespTable* table, DT_Object* object) {
    table->classes.erase(object);
}
void DT_AddDefaultResponse(DT_RespTable* table, DT_ResponseCallback f, uint32_t type, void* clientData) {
    table->addDefault({f, type, clientData});
}
void DT_RemoveDefaultResponse(DT_RespTable* table, DT_ResponseCallback f) {
    table->removeDefault(f);
}
void DT_AddClassResponse(DT_RespTable* table, uint32_t cls, DT_ResponseCallback f, uint32_t type,
                         void* clientData) {
    table->addForClass(cls, {f, type, clientData});
}
void DT_RemoveClassResponse(DT_RespTable* table, uint32_t cls, DT_ResponseCallback f) {
    table->removeForClass(cls, f);
}
void DT_AddPairResponse(DT_RespTable* table, uint32_t cls1, uint32_t cls2, DT_ResponseCallback f,
                        uint32_t type, void* clientData) {
    if (DT_ResponseList* list = table->findPair(cls1, cls2)) list->add({f, type, clientData});
}
void DT_RemovePairResponse(DT_RespTable* table, uint32_t cls1, uint32_t cls2, DT_ResponseCallback f) {
    // This may also take out a default or class response with the same callback, for this pair
    // alone, if that one stands first in the list.
    if (DT_ResponseList* list = table->findPair(cls1, cls2)) list->remove(f);
}
