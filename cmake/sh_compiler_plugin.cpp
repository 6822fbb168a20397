// Keeps GCC for the SH from a step that spoils our guest programs: it takes an integer read from
// memory for a kept comparison, removes the read, and branches on whatever was compared last.
#include <cstring>

#include "gcc-plugin.h"
#include "tree-pass.h"

int plugin_is_GPL_compatible = 1;

int plugin_init(plugin_name_args* plugin, plugin_gcc_version*) {
    const auto skip = [](void* runs, void*) {
        if (std::strncmp(current_pass->name, "sh_treg_combine", 15) == 0) {
            *static_cast<bool*>(runs) = false;
        }
    };
    register_callback(plugin->base_name, PLUGIN_OVERRIDE_GATE, skip, nullptr);
    return 0;
}
