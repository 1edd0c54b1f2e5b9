/*
 * Turns a tool into collision parts labelled with their kind. A selector that matches a kind gives
 * that part alone, or nothing if the tool yields no object for it; another selector builds the
 * whole tool and sorts its members by kind.
 */
#include "qxVemoCollisionChecker/src/qxColLegacyToolCreationMethod.h"

#include "collision/conversion/qxSolidCollObjectCreator.h"

namespace col::core {

std::vector<qxColPart> qxColLegacyToolCreationMethod::CreateParts(const qxColToolRequest& request) {
    const auto create = [&request](cadcam::qxToolPartFlags parts) {
        return cc::qxSolidCollObjectCreator::CreateFromTool(request.tool, {}, parts, request.toolTolerance,
                                                            request.depth);
    };
    for (const cadcam::qxToolPartKind& part : cadcam::qxToolPartKinds)
        if (part.number == request.selector) {
            const auto object = create(part.flag);
            return object ? std::vector<qxColPart>{{object, part.number}} : std::vector<qxColPart>();
        }
    std::vector<qxColPart> parts;
    const auto whole = create(cadcam::qxAllPartsFlag);
    // The cast gives null for a missing object and for one that isn't a group; both end in an
    // empty list.
    const auto* group = dynamic_cast<const collision::qxCollGroup<double>*>(whole.Get());
    if (!group) return parts;
    for (const cadcam::qxToolPartKind& part : cadcam::qxToolPartKinds)
        for (const auto& member : group->GetMembers())
            if (member->flags == std::uint32_t(part.flag)) parts.push_back({member, part.number});
    return parts;
}

} // namespace col::core
