#include "runtime/dispatch/lift_check.h"

#include "runtime/guest.h"

namespace trevask {

bool CheckLift(DispatcherState&, machine::SH2& cpu, const Lift& lift, LiftCheckCounts&) {
    Guest guest{cpu};
    return lift.function(guest);
}

}  // namespace trevask
