/*
 * Finds out the concrete kind of a solid through visitors, in order to compare two solids, name
 * the kind or get at the revolved definition. A comparison needs the kinds of both operands, so it
 * visits twice: the second solid fixes the type, and the first is then visited by a visitor made
 * for that type. Results are stored in the visitor and read after Accept has returned.
 */
#include "tools/qxSolidDefinitionVisitors.h"

#include "geometry/core/qxcadcamException.h"

namespace cadcam {

namespace {

// Compares the visited solid with one whose kind is known.
template<class Solid, class T>
class qxComparisonWith : public qxEachSolidDefinition<qxComparisonWith<Solid, T>, T> {
public:
    explicit qxComparisonWith(const Solid& other) : mOther(other) {}
    // Chosen over the template below when the visited solid has the very type of mOther, so the
    // operator== of that type decides. Solids of different kinds are unequal whatever their shape.
    void Handle(const Solid& solid) { mEqual = solid == mOther; }
    template<class OtherKind> void Handle(const OtherKind&) { mEqual = false; }
    bool AreEqual() const { return mEqual; }

private:
    const Solid& mOther;
    bool mEqual = false;
};

template<class T> class qxComparison : public qxEachSolidDefinition<qxComparison<T>, T> {
public:
    explicit qxComparison(const qxSolidDefinition<T>& first) : mFirst(first) {}
    template<class Solid> void Handle(const Solid& second) {
        // Here the type of the second solid is known at compile time, but mFirst is still known by
        // its base class. The inner visitor carries the type along while the first solid is
        // visited. It holds a reference to the second solid and lives no longer than this call.
        qxComparisonWith<Solid, T> comparison(second);
        mFirst.Accept(comparison);
        mEqual = comparison.AreEqual();
    }
    bool AreEqual() const { return mEqual; }

private:
    const qxSolidDefinition<T>& mFirst;
    bool mEqual = false;
};

// Accepts a revolved solid and throws for the other five kinds, with a message that names the
// kind.
class qxRevolvedSolidCaster : public qxSolidDefinitionVisitorGetter<double> {
public:
    void Visit(const qxWireSolidDefinition<double>&) override {
        Refuse("Illegal conversion of qxWireSolidDefinition& to qxRevolvedSolidDefinition& type object");
    }
    void Visit(const qxContourTurningSolidDefinition<double>&) override {
        Refuse("cadcam::qxCasting2SolidDefinitionChecker<double>::Visit: "
               "Illegal conversion of qxContourTurningSolidDefinition& to qxRevolvedSolidDefinition& type "
               "object");
    }
    void Visit(const qxTurningSolidDefinition<double>&) override {
        Refuse("Illegal conversion of qxTurningSolidDefinition& to qxRevolvedSolidDefinition& type object");
    }
    void Visit(const qxMeshSolidDefinition<double>&) override {
        Refuse("Illegal conversion of qxMeshSolidDefinition& to qxRevolvedSolidDefinition& type object");
    }
    void Visit(const qxExtrudedSolidDefinition<double>&) override {
        Refuse("Illegal conversion of qxExtrudedSolidDefinition& to qxRevolvedSolidDefinition& type object");
    }
    void Visit(const qxRevolvedSolidDefinition<double>& solid) override { mSolid = &solid; }
    // May be called only after a revolved solid has been visited, as the pointer is null until
    // then.
    const qxRevolvedSolidDefinition<double>& Get() const { return *mSolid; }

private:
    [[noreturn]] static void Refuse(const char* text) { throw misc::qxException(0, text); }

    const qxRevolvedSolidDefinition<double>* mSolid = nullptr;
};

} // namespace

template<class T>
bool qxSolidDefinitionComparer::AreEqual(const qxSolidDefinition<T>& first,
                                         const qxSolidDefinition<T>& second) {
    // The order of the operands is kept: the operator== is called on the first solid with the
    // second as its argument.
    qxComparison<T> comparison(first);
    second.Accept(comparison);
    return comparison.AreEqual();
}
template bool qxSolidDefinitionComparer::AreEqual(const qxSolidDefinition<float>&,
                                                  const qxSolidDefinition<float>&);
template bool qxSolidDefinitionComparer::AreEqual(const qxSolidDefinition<double>&,
                                                  const qxSolidDefinition<double>&);

qxSolidKind GetSolidKind(const qxSolidDefinition<double>& solid) {
    qxSolidDefinitionTypeFinder finder;
    solid.Accept(finder);
    return finder.GetKind();
}

// The result refers to the solid passed in and not to a copy, so it is valid as long as that solid
// exists.
const qxRevolvedSolidDefinition<double>& CastToRevolvedSolid(const qxSolidDefinition<double>& solid) {
    qxRevolvedSolidCaster caster;
    solid.Accept(caster);
    return caster.Get();
}

void ThrowUnhandledSolid(qxSolidKind kind) {
    // The switch has no default, which lets compilers warn when a new kind isn't listed. None and
    // values outside the enumeration arrive at the throw below, so the function doesn't return
    // normally.
    switch (kind) {
    case qxSolidKind::Revolved:
        throw qxcadcamException(2170);
    case qxSolidKind::Extruded:
        throw qxcadcamException(2171);
    case qxSolidKind::Mesh:
        throw qxcadcamException(2172);
    case qxSolidKind::Wire:
        throw qxcadcamException(2173);
    case qxSolidKind::Turning:
        throw qxcadcamException(2030);
    case qxSolidKind::ContourTurning:
        throw qxcadcamException(3414);
    case qxSolidKind::None:
        break;
    }
    throw qxcadcamException(2177);
}

} // namespace cadcam
