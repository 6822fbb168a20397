// Stands in common/ now.
#pragma once

#include "common/debug_switch.h"
