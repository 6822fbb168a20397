// The launcher's own version: what a check for releases found, and whether it asks by itself.
#pragma once

#include "launcher/app/strips.h"

namespace launcher {

// With `strip` there is an update strip above the page, which tells of new releases in its place.
void update_card(const Updater::Status& status, ostrel::Ini& ini, float width, bool strip,
                 const UpdateActions& actions);

}  // namespace launcher
