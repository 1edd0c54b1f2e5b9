#include "tests/stubs/Velmora.h"

#include <sstream>

VelmoraStandIn& GetVelmoraStandIn() {
    static VelmoraStandIn standIn;
    return standIn;
}

namespace {

// Has to stand before Record: lookup by argument would search cadcam, not this namespace, and the
// address would be recorded instead of the coordinates.
std::ostream& operator<<(std::ostream& stream, const cadcam::qxVelmora::Vector* v) {
    return stream << '(' << v->x << ' ' << v->y << ' ' << v->z << ')';
}

// SetAxis with 2 and the origin (0, 0, 1) becomes "SetAxis 2 (0 0 1)".
template<class... Arguments> void Record(const char* name, const Arguments&... arguments) {
    std::ostringstream call;
    call << name;
    ((call << ' ' << arguments), ...);
    GetVelmoraStandIn().calls.push_back(call.str());
}

class Velmora final : public cadcam::qxVelmora {
public:
    void Start(int a) override { Record("Start", a); }
    void SetBox(bool a, const Vector* smallest, const Vector* largest) override {
        Record("SetBox", a, smallest, largest);
    }
    void SetModel(int a) override { Record("SetModel", a); }
    void SetStep(float a) override { Record("SetStep", a); }
    void SetAxis(int a, const Vector* origin) override { Record("SetAxis", a, origin); }
    void SetMode(int a) override { Record("SetMode", a); }
    void AddMesh(Mesh mesh, float a, const Vector* b, const Vector* c) override {
        Record("AddMesh", mesh->GetTrianglesCount(), a, b, c);
    }
    misc::qxAutoPointer<Profiles> GetRotationalProfile(float tolerance) override {
        Record("GetRotationalProfile", tolerance);
        return misc::MakeAuto<Profiles>(GetVelmoraStandIn().profiles);
    }
};

} // namespace

extern "C" {

std::uint32_t GetVelmoraVersion() {
    return GetVelmoraStandIn().version;
}
void* CreateVelmora() {
    // The cast settles which pointer the void* holds; FreeVelmora has to cast back to the same
    // interface first.
    return GetVelmoraStandIn().createsNothing ? nullptr : static_cast<cadcam::qxVelmora*>(new Velmora);
}
void* CreateVelmoraDebug(void* argument) {
    // An address can change from run to run, so just its presence is recorded.
    Record("CreateVelmoraDebug", argument != nullptr);
    return CreateVelmora();
}
void FreeVelmora(void* object) {
    Record("Free");
    delete static_cast<Velmora*>(static_cast<cadcam::qxVelmora*>(object));
}

} // extern "C"
