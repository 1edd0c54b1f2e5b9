#pragma once
// Hosts find the checker's exceptions here. They live where the conversion of tools can throw them, too.
#include "collision/conversion/qxVemoCollisionCheckException.h"
#include "qxVemoCollisionChecker/include/qxVemoTypes.h"
