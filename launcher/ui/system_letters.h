// Letters that the launcher's own fonts lack, such as those of a player's name in Japanese: they
// come from the system's fonts, where it has some.
#pragma once

namespace ui {

// For the font added last. A system's font is only opened when a letter is missed.
void add_system_letters();

}  // namespace ui
