#pragma once
#include "tools/approximation/qxVelmora.h"

// What the library that stands in for the sibling answers, and how it was called.
struct VelmoraStandIn {
    std::uint32_t version = 0x077B0001;
    bool createsNothing = false;
    cadcam::qxVelmora::Profiles profiles;
    std::vector<std::string> calls;
};
VelmoraStandIn& GetVelmoraStandIn();
