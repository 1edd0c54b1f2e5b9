#include "misc/src/qxmiscException.h"

#include <algorithm>
#include <iterator>

namespace {

struct Message {
    std::uint32_t id;
    const char* text;
};
constexpr Message Messages[] = {
    {2018, "Unexpected end of binary log stream!"},
    {2149, "Unexpected end of output stream!"},
    {2157, "Conversion from 64-bit data to 32-bit data failed"},
    {2576, "Conversion from value to string failed"},
    {2578, "String too big. It can not be stored"},
    {2579, "Conversion from string to value failed"},
    {3600, "The requested message doesn't exist!"},
    {3601, "The requested file couldn't be loaded!"},
    {3602, "Failed to unload the resource file!"},
    {3603, "Failed locking specified resource!"},
    {3604, "Failed loading specified resource!"},
    {3605, "The requested resource was not found!"},
    {3606, "Invalid entry found while parsing custom resource QXMSGMAP!"},
    {3607, "Resource dll is not initialized!"},
    {5503, "No container available, insertion failed."},
    {6000, "USER_BREAK"},
    {6252, "Parser not implemented!"},
    {6253, "Unknown keyword!"},
    {7100, "Undefined MATH EXCEPTION TYPE!!! Please review qxMathException"},
    {7101, "Division by zero exception"},
    {7103, "Incompatible vectors"},
    {7104, "Incompatible matrices"},
    {7105, "Matrix and vector are incompatible"},
    {7109, "Incompatible pair of matrices for this operation"},
    {7110, "Matrix not square"},
    {7111, "Matrix creation parameters are invalid"},
    {7112, "Vector creation parameters are invalid"},
    {7113, "Determinant is zero, cannot find matrix inverse"},
    {8000, "Unrecognized action string"},
    {8001, "The given action string is already employed"},
    {8002, "Given action was not found in action string sheet"},
    {8003, "No action string found for given file keyword"},
    {8004, "No keyword found for given action string"},
    {8005, "A keyword was already assigned for the given action string"},
    {8006, "Value is out of range"},
    {8007, "UTF-8 encoding is not supported"},
    {10008, "Unknown file format."},
    {10009, "Duplicate message IDs found during string table generation for resource dll."},
    {10011, "Index out of bounds"},
    {10012, "Unexpected end of input stream!"},
    {10013, "Conversion to ascii failed"},
};

const char* GetText(std::uint32_t id) {
    const auto message = std::ranges::find(Messages, id, &Message::id);
    return message == std::end(Messages) ? "Unknown error." : message->text;
}

} // namespace

qxmiscException::qxmiscException(std::uint32_t id, const misc::qxException* inner)
    : qxRaisable(id, GetText(id), inner) {}
