#include "port/network/soap.h"

#include <algorithm>

namespace port::portmap {
namespace {

constexpr auto kEnd = std::string_view::npos;

std::string_view WithoutBlanks(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    const size_t first = std::min(text.find_first_not_of(kBlanks), text.size());
    return text.substr(first, text.find_last_not_of(kBlanks) + 1 - first);
}

}  // namespace

std::string SoapEnvelope(const std::string& serviceType, const std::string& action,
                         const SoapArguments& arguments) {
    std::string text =
        "<?xml version=\"1.0\"?>\r\n"
        "<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\" "
        "s:encodingStyle=\"http://schemas.xmlsoap.org/soap/encoding/\"><s:Body>"
        "<u:" +
        action + " xmlns:u=\"" + serviceType + "\">";
    for (const auto& [name, value] : arguments)
        text += "<" + name + ">" + value + "</" + name + ">";
    return text + "</u:" + action + "></s:Body></s:Envelope>\r\n";
}

RouterAnswer SoapCall(const std::string& controlUrl, const std::string& serviceType,
                      const std::string& action, const SoapArguments& arguments,
                      Deadline deadline) {
    const std::string headers = "Content-Type: text/xml; charset=\"utf-8\"\r\nSOAPAction: \"" +
                                serviceType + "#" + action + "\"\r\n";
    return HttpRequest(controlUrl, "POST", headers, SoapEnvelope(serviceType, action, arguments),
                       deadline);
}

std::string_view XmlText(std::string_view xml, std::string_view name, size_t& position) {
    for (size_t tag = position; (tag = xml.find('<', tag)) != kEnd; ++tag) {
        const size_t nameEnd = xml.find_first_of(" \t\r\n/<>", tag + 1);
        if (nameEnd == kEnd) break;
        const std::string_view written = xml.substr(tag + 1, nameEnd - tag - 1);
        if (written.substr(written.find(':') + 1) != name) continue;

        const size_t tagEnd = xml.find('>', nameEnd);
        if (tagEnd == kEnd) break;
        if (xml[tagEnd - 1] == '/') {
            position = tagEnd + 1;
            return {};
        }
        const std::string closing = "</" + std::string(written) + ">";
        const size_t textEnd = xml.find(closing, tagEnd);
        if (textEnd == kEnd) break;
        position = textEnd + closing.size();
        return WithoutBlanks(xml.substr(tagEnd + 1, textEnd - tagEnd - 1));
    }
    return {};
}

std::string_view XmlText(std::string_view xml, std::string_view name) {
    size_t position = 0;
    return XmlText(xml, name, position);
}

}  // namespace port::portmap
