/*
 * Builds exceptions whose code and text come either from a fixed table or from a list of code and
 * text pairs. The constructors first give the base an empty text and then fill in the real one.
 * The format exception combines both ways: the table's text becomes the main message and the
 * detail its first cause.
 */
#include "collision/conversion/qxVemoCollisionCheckException.h"

qxVemoCollisionCheckException::qxVemoCollisionCheckException(errorIDD code, const qxException* previous)
    : qxException(code, qxstring(), previous) {
    qxstring text;
    GetCodeMessage(code, text);
    SetMessage(text);
}

qxVemoCollisionCheckException::qxVemoCollisionCheckException(
    const std::vector<std::pair<unsigned long, qxstring>>& messageBits, const qxException* previous)
    : qxException(0, qxstring(), previous) {
    SetMessageBits(messageBits);
}

// Leaves the text as it was for a code without a case; the callers here pass in an empty string.
void qxVemoCollisionCheckException::GetCodeMessage(errorIDD code, qxstring& text) {
    switch (code) {
    case UnknownException:
        text = u"Unknown exception ";
        break;
    case InvalidCollisionPair:
        text = u"Invalid collision pair";
        break;
    case ObjectNotAvailable:
        text = u"Object not available to the collision checking engine";
        break;
    case VisitingAbstractClass:
        text = u"Visiting abstract class not allowed";
        break;
    case CouldNotCreateCollisionObject:
        text = u"Could not create collision object from";
        break;
    case ObjectDoesNotExist:
        text = u"Specified object does not exist";
        break;
    case ProfileToleranceTooLarge:
        text = u"Profile tolerance larger than toolRadius";
        break;
    case InterpolationNotSupported:
        text = u"Interpolation not supported for the given checker";
        break;
    case NoCollisionPair:
        text = u"No collision pair defined for the given objects";
        break;
    case InactiveObjectPair:
        text = u"Can not retrieve distance for inactive object pair";
        break;
    }
}

void qxVemoCollisionCheckException::SetMessageBits(
    const std::vector<std::pair<unsigned long, qxstring>>& messageBits) {
    // An empty list leaves the code 0 and the empty text that the list constructor gave the base.
    if (messageBits.empty()) return;
    // Codes are narrowed to 32 bits, so higher bits are lost where unsigned long is wider.
    SetErrorCode(std::uint32_t(messageBits[0].first));
    SetMessage(messageBits[0].second);
    std::vector<misc::qxExceptionRecord> causes;
    for (std::size_t i = 1; i < messageBits.size(); ++i)
        causes.push_back({std::uint32_t(messageBits[i].first), messageBits[i].second});
    // Inserted at the front in their given order, ahead of causes that are already there. The
    // pairs {52, A}, {0, B}, {0, C} give code 52 with text A, then B and C as the first two
    // causes.
    GetInnerExceptions().insert(GetInnerExceptions().begin(), causes.begin(), causes.end());
}

qxCollisionCheckFormatException::qxCollisionCheckFormatException(errorIDD code, const qxstring& detail,
                                                                 const qxException* previous)
    : qxVemoCollisionCheckException(UnknownException, previous) {
    // The code given to the base constructor is only provisional; SetMessageBits below replaces it
    // and its text.
    qxstring text;
    GetCodeMessage(code, text);
    SetMessageBits({{code, text}, {0, detail}});
}
