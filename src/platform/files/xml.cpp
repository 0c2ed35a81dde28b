#include "platform/files/xml.h"

#include <QFile>
#include <QXmlStreamReader>

namespace platform {

namespace {

constexpr int kDeepestXml = 64;
constexpr uintmax_t kLargestXml = 32 << 20;  // bytes

XmlElement read_xml_element(QXmlStreamReader& reader, int depth) {
    XmlElement element{reader.name().toString().toStdString()};
    for (const QXmlStreamAttribute& attribute : reader.attributes())
        element.attributes.emplace_back(attribute.name().toString().toStdString(),
                                        attribute.value().toString().toStdString());
    if (depth > kDeepestXml) reader.raiseError();
    while (!reader.hasError() && reader.readNextStartElement())
        element.children.push_back(read_xml_element(reader, depth + 1));
    return element;
}

}  // namespace

std::optional<std::string_view> XmlElement::attribute(std::string_view key) const {
    for (const auto& [its_key, value] : attributes)
        if (its_key == key) return value;
    return {};
}

std::optional<XmlElement> read_xml(const FilePath& path) {
    std::error_code no_plain_file;
    if (std::filesystem::file_size(path, no_plain_file) > kLargestXml || no_plain_file) return {};
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    QXmlStreamReader reader(&file);
    if (!reader.readNextStartElement()) return {};
    XmlElement root = read_xml_element(reader, 1);
    if (reader.hasError()) return {};
    return root;
}

}  // namespace platform
