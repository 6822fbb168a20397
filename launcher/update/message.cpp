#include "launcher/update/message.h"

namespace launcher {

Message::Texts Message::in(const std::string& language) const {
    Texts chosen = texts;
    const auto found = languages.find(language);
    if (found == languages.end()) return chosen;
    for (std::string Texts::*const part : {&Texts::title, &Texts::text, &Texts::button}) {
        if (!(found->second.*part).empty()) chosen.*part = found->second.*part;
    }
    return chosen;
}

}  // namespace launcher
