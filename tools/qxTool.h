#pragma once
#include "geometry/core/qxBoundingBox.h"
#include "misc/src/qxMeasurable.h"
#include "tools/ToolParts.h"

namespace cadcam {

template<class T> class qxHolderDefinition;
template<class T> class qxArborDefinition;
class qxToolBranchVisitor;
class qxToolVisitor;

// Base of all cutting tools. A tool stands on its tip at the origin, most lathe tools on the centre of their
// cutting corner, and grows along +z: cutting part, non-cutting part, arbor, holder.
class qxTool : public measures::qxMeasurable {
public:
    virtual const qxHolderDefinition<double>& GetHolder() const = 0;
    virtual const qxArborDefinition<double>& GetArbor() const = 0;
    virtual qx3dBoundingBox<double> GetBoundingBox(qxToolPartFlags) const = 0;
    virtual void Accept(qxToolBranchVisitor&) const = 0;
    virtual void Accept(qxToolVisitor&) const = 0;
    virtual double GetToolHeight() const { return GetPartsHeight(qxCuttingPartFlag | qxNonCuttingPartFlag); }
    virtual double GetToolHeightWithArbor() const {
        return GetPartsHeight(qxCuttingPartFlag | qxNonCuttingPartFlag | qxArborFlag);
    }
    virtual double GetCuttingPartHeight() const { return GetPartsHeight(qxCuttingPartFlag); }

    double GetPartsHeight(qxToolPartFlags) const;

protected:
    explicit qxTool(std::int32_t units) : qxMeasurable(units) {}

    // Places the next part on top of the stack, and adds it to the result when it was asked for.
    static void AddStackedPart(qx3dBoundingBox<double>& stack, qx3dBoundingBox<double>& result,
                               qxToolPartFlags requested, const qx3dBoundingBox<double>& part,
                               qxToolPartFlags partFlag);
};

} // namespace cadcam
using cadcam::qxTool;
