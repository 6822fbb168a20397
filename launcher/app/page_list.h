// The launcher's pages, in the order of their tabs.
#pragma once

#include <memory>
#include <vector>

#include "launcher/app/page.h"

class App;

namespace launcher {

std::vector<std::unique_ptr<Page>> make_pages(App& app);

}  // namespace launcher
