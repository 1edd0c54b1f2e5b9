/*
 * Draws random but repeatable tools for the outline tests. A seeded generator first fills a shaft
 * with the sizes that the tools share; a kind then adds its own parameters and calls the
 * constructor, and starts again with a new shaft when that refuses them. All draws come from one
 * generator passed by reference, so their order decides which tools a seed yields. Adding a draw
 * or moving a kind changes the later tools of a test that runs through the whole list.
 */
#pragma once
#include "tools/qxBarrelAdvancedMill.h"
#include "tools/qxDrills.h"

#include <functional>
#include <memory>
#include <optional>
#include <random>

// Tools of every kind that is described by parameters, as their constructors accept them.
namespace random_tools {

using namespace cadcam;

class Random {
public:
    explicit Random(unsigned seed) : mEngine(seed) {}
    // low may equal high but not exceed it. The distribution is built anew at each call, so the
    // engine holds the only state.
    double operator()(double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(mEngine);
    }
    // Takes a number from the engine whatever the answer is. count must be positive, as a
    // remainder by 0 is undefined.
    bool IsOneIn(int count) { return mEngine() % unsigned(count) == 0; }

private:
    // A copy of the engine would repeat the same draws, so the object has to be handed on by
    // reference.
    std::mt19937 mEngine;
};

// What all of them have. The flutes may be shorter than the tip, unless they are asked to be long.
struct Shaft {
    static constexpr auto units = measures::qxMetric;

    // Members are initialised in the order of their declaration. The shoulder length is drawn from
    // the flute length and the shoulder from both, so these have to stay in this order.
    double diameter, fluteLength, shoulderLength;
    qxShoulder shoulder;
    qxHolder holder{units};
    qxArbor arbor{units};

    // One tool in eight has a shoulder length equal to its flute length, and one shank in four
    // begins right at the top of the flutes. Otherwise the shank begins in between: with flutes of
    // 50 and a shoulder length of 80, somewhere from 50 to 80.
    Shaft(Random& random, bool hasLongFlutes)
        : diameter(random(2, 40)), fluteLength(hasLongFlutes ? random(45, 60) : random(2, 40)),
          shoulderLength(fluteLength + (random.IsOneIn(8) ? 0 : random(0, 60))),
          shoulder(random(2, 40), random.IsOneIn(4) ? fluteLength : random(fluteLength, shoulderLength),
                   units) {}
};

using Tool = std::unique_ptr<qxTypedRevolvedTool>;

struct Kind {
    // The outline tests pick kinds by this text for their exceptions and formulas, so a new name
    // has to be carried over there.
    const char* name;
    std::function<Tool(const Shaft&, Random&)> make;

    // Draws until the constructor accepts the parameters.
    Tool Make(Random& random, bool hasLongFlutes = false) const {
        // The limit turns a kind whose parameters are refused every time into an error instead of
        // an endless loop. The shaft is drawn again too, since its sizes can be what the
        // constructor refuses.
        for (int i = 0; i < 10000; ++i) {
            try {
                return make(Shaft(random, hasLongFlutes), random);
            } catch (const misc::qxException&) {
            }
        }
        throw std::runtime_error(std::string("no ") + name);
    }
};

// The arguments are those between the arbor and the shoulder; every other tool derives its shoulder.
template<class Class, class... Arguments>
Tool MakeTool(const Shaft& s, Random& random, const Arguments&... arguments) {
    // Fits classes that offer both constructors with the arguments in this order. Those with
    // another order, such as the reamer with its chamfer after the units, are constructed directly
    // in GetKinds.
    if (random.IsOneIn(2))
        return std::make_unique<Class>(s.diameter, s.holder, s.shoulderLength, s.fluteLength, s.arbor,
                                       arguments..., s.units);
    return std::make_unique<Class>(s.diameter, s.holder, s.shoulderLength, s.fluteLength, s.arbor,
                                   arguments..., s.shoulder, s.units);
}

inline std::uint32_t DrawCornerType(Random& random) {
    // The second draw happens only if the first one fails, which gives 1/4 without a corner
    // radius, 3/4 * 1/4 = 3/16 with a full one and 9/16 with a given one.
    return random.IsOneIn(4)   ? qxNoCornerRadius
           : random.IsOneIn(4) ? qxFullCornerRadius
                               : qxGivenCornerRadius;
}

inline std::vector<Kind> GetKinds() {
    return {
        {"end mill", [](const Shaft& s, Random& r) { return MakeTool<qxEndMill>(s, r); }},
        {"bull mill",
         [](const Shaft& s, Random& r) { return MakeTool<qxBullMill>(s, r, r(0, s.diameter / 2)); }},
        {"radius mill", [](const Shaft& s, Random& r) { return MakeTool<qxRadMill>(s, r, r(0, 10)); }},
        {"ball mill", [](const Shaft& s, Random& r) { return MakeTool<qxSpherMill>(s, r); }},
        {"lollipop mill",
         [](const Shaft& s, Random& r) { return MakeTool<qxLolMill>(s, r, r(0.1, 1) * s.diameter); }},
        {"face mill",
         [](const Shaft& s, Random& r) {
             return MakeTool<qxFaceMill>(s, r, r(0, 5), s.diameter + r(0, 20), r(0.1, 90), DrawCornerType(r));
         }},
        {"chamfer mill",
         [](const Shaft& s, Random& r) {
             return MakeTool<qxChamferMill>(s, r, r(0, 5), r(15, 89), s.diameter + r(0, 20),
                                            DrawCornerType(r));
         }},
        {"dovetail mill",
         [](const Shaft& s, Random& r) {
             return MakeTool<qxDoveMill>(s, r, r(0, 5), r(0.1, 35), DrawCornerType(r));
         }},
        {"taper mill",
         [](const Shaft& s, Random& r) {
             return MakeTool<qxTaperMill>(s, r, r(0, 5), r(0.1, 35), DrawCornerType(r));
         }},
        {"slot mill",
         [](const Shaft& s, Random& r) {
             // The flute length serves as the height of the cutter. Two values of at most half of
             // it add up to no more than the whole: with a height of 50 each stays within 25.
             const double height = s.fluteLength;
             return std::make_unique<qxSlotMill>(s.diameter, s.holder, height, s.arbor, r(0, height / 2),
                                                 r(0, height / 2), DrawCornerType(r), s.shoulderLength,
                                                 s.shoulder, s.units);
         }},
        {"convex-tip mill",
         [](const Shaft& s, Random& r) {
             return MakeTool<qxConvexTipMill>(s, r, r(0, 5), r(0.5, 3) * s.diameter,
                                              r.IsOneIn(3) ? 0 : r(0, 10));
         }},
        {"lens mill",
         [](const Shaft& s, Random& r) {
             // With a radius of at least half the diameter, the arc of the tip can reach from the
             // axis to the side of the tool.
             return MakeTool<qxBarrelLensMill>(s, r, r(0, 5), r(0.5, 3) * s.diameter);
         }},
        {"barrel mill",
         [](const Shaft& s, Random& r) -> Tool {
             // Declarators are evaluated from left to right, so these three draws keep their
             // order. Draws written as arguments of one call have no fixed order; there it is up
             // to the compiler.
             const double upper = s.diameter * r(0.2, 1), corner = r.IsOneIn(4) ? 0 : r(0, 4),
                          profile = r(5, 80);
             if (r.IsOneIn(2))
                 return std::make_unique<qxBarrelMill>(upper, s.diameter, s.holder, s.shoulderLength,
                                                       s.fluteLength, s.arbor, corner, profile, s.units);
             return std::make_unique<qxBarrelMill>(upper, s.diameter, s.holder, s.shoulderLength,
                                                   s.fluteLength, s.arbor, corner, profile, s.shoulder,
                                                   s.units);
         }},
        {"tangent barrel mill",
         [](const Shaft& s, Random& r) {
             return std::make_unique<qxBarrelTangentMill>(s.diameter, r(0.5, 10) * s.diameter,
                                                          r(0.1, 0.5) * s.diameter, s.holder,
                                                          s.shoulderLength, s.fluteLength, s.arbor, s.units);
         }},
        {"advanced barrel mill",
         [](const Shaft& s, Random& r) {
             qxBarrelAdvancedMill::FluteHeightDefinition flutes;
             qxBarrelAdvancedMill::AxialPositionDefinition axial;
             qxBarrelAdvancedMill::RadialPositionDefinition radial;
             // Only the flutes are given a type; the other two definitions keep the one they are
             // constructed with. The diameter and the shoulder of the shaft aren't used for this
             // kind.
             flutes.SetType(1);
             flutes.SetValue(s.fluteLength);
             axial.SetValue(r(0.1, 40));
             radial.SetValue(r(-40, 5));
             return std::make_unique<qxBarrelAdvancedMill>(flutes, axial, radial, DrawCornerType(r), r(0, 4),
                                                           s.shoulderLength, r(5, 50), s.holder, s.arbor,
                                                           s.units);
         }},
        {"taper barrel mill",
         [](const Shaft& s, Random& r) {
             return std::make_unique<qxBarrelTaperMill>(s.diameter, r(1, 60), r(0.1, 0.4) * s.diameter,
                                                        r(1, 60) * s.diameter, r(0.02, 0.5) * s.diameter,
                                                        r.IsOneIn(2) ? 0 : r(0, 0.5) * s.diameter, s.holder,
                                                        s.shoulderLength, s.fluteLength, s.arbor, s.units);
         }},
        {"double-profile mill",
         [](const Shaft& s, Random& r) {
             return std::make_unique<qxBarrelDProfMill>(s.diameter, r(5, 80), r(0.5, 8), r(5, 80), s.holder,
                                                        s.shoulderLength, s.fluteLength, s.arbor, s.units);
         }},
        {"barrel section mill",
         [](const Shaft& s, Random& r) {
             // The draw up to the flute length relies on Shaft making flutes at least 2 long;
             // below 0.1 its range would be reversed.
             return std::make_unique<qxBarrelBarrSecMill>(
                 s.diameter * r(0.2, 1), r(0.1, 4), r(5, 80), r(0.1, 4), s.diameter, r(0.1, s.fluteLength),
                 s.holder, s.shoulderLength, s.fluteLength, s.arbor, s.units);
         }},
        {"drill", [](const Shaft& s, Random& r) { return MakeTool<qxDrill>(s, r, r(50, 180)); }},
        {"spot drill", [](const Shaft& s, Random& r) { return MakeTool<qxSpotDrill>(s, r, r(50, 180)); }},
        {"centre drill",
         [](const Shaft& s, Random& r) {
             return MakeTool<qxCtrDrill>(s, r, r(50, 180), r(50, 180), r(0.1, 1) * s.diameter, r(0, 10));
         }},
        {"countersink",
         [](const Shaft& s, Random& r) {
             return MakeTool<qxCSink>(s, r, r(0, 5), DrawCornerType(r), r(50, 180));
         }},
        {"counterbore", [](const Shaft& s, Random& r) { return MakeTool<qxCntrBore>(s, r); }},
        {"reamer",
         [](const Shaft& s, Random& r) -> Tool {
             const double chamfer = r(0, 1);
             if (r.IsOneIn(2))
                 return std::make_unique<qxReamer>(s.diameter, s.holder, s.shoulderLength, s.fluteLength,
                                                   s.arbor, s.units, chamfer);
             return std::make_unique<qxReamer>(s.diameter, s.holder, s.shoulderLength, s.fluteLength, s.arbor,
                                               s.shoulder, s.units, chamfer);
         }},
        {"tap",
         [](const Shaft& s, Random& r) {
             return MakeTool<qxTapRH>(s, r, r(0, 5), DrawCornerType(r), r(50, 180), 0u);
         }},
        {"boring bar",
         [](const Shaft& s, Random& r) {
             return MakeTool<qxBoreBar>(s, r, r(0, 5), r(0.1, 35), DrawCornerType(r));
         }},
    };
}

} // namespace random_tools
