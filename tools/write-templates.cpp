// write-templates DESCRIPTIONS PAPER FOLDER
//
// Makes a template of each section of the descriptions, on Letter or A4, from the default file and the
// catalogue of instruments that lie with the program. The build runs it on resources/scores/templates.txt.
#include <cstdlib>
#include <iostream>
#include <sstream>

#include "app/settings/config_file.h"
#include "app/setup/score/new_score.h"
#include "app/shell/document_asks.h"
#include "engine/files/document_saving.h"
#include "engine/store/open_documents.h"
#include "engine/utility/texts/local_forms.h"
#include "platform/application.h"

namespace {

std::optional<TGroupPart> find_instrument(const InstrumentCatalogue& catalogue, const std::string& id) {
    for (const std::string& group : catalogue.groups())
        for (const TGroupPart& part : catalogue.instruments_of(group))
            if (part.id == id) return part;
    return {};
}

bool write_template(const Brightplay::INIFile& descriptions, const std::string& name,
                    const FolderSpec& folder) {
    const InstrumentCatalogue catalogue(GetComponentHFile(kInstrumentsFileName));
    ScorePlan plan;
    plan.settings.metre.type = kMetreCommon;
    plan.named = descriptions.ReadBool(name, "Names", true);
    plan.verses = descriptions.ReadInteger(name, "Verses", 0);
    const std::string family = descriptions.ReadString(name, "Family").str();
    std::istringstream words(descriptions.ReadString(name, "Instruments").str());
    for (std::string id; words >> id;) {
        const std::optional<TGroupPart> part = find_instrument(catalogue, id);
        if (!part) return false;
        plan.instruments.push_back({family.empty() ? part->group : family, id});
    }

    ORVENAFILE file(folder / (name + ".ttm"));
    file.kind = kDocumentFile;
    const int16_t document = NewTamsorFile(true);
    const bool written = document && BuildNewScore(catalogue, plan) && SaveMusicFile(file) == 0;
    CloseOrvenaDocument(document);
    return written;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 4) {
        std::cerr << "write-templates DESCRIPTIONS PAPER FOLDER\n";
        return EXIT_FAILURE;
    }
    const Brightplay::INIFile descriptions(Brightplay::HFile(std::filesystem::absolute(argv[1])));
    const FolderSpec folder = std::filesystem::absolute(argv[3]);
    PaperIsA4 = argv[2] == std::string_view("A4");
    const platform::Application application(argc, argv);  // fonts need one
    std::filesystem::create_directories(folder);
    for (const auto& name : descriptions.ReadSections()) {
        if (write_template(descriptions, name.str(), folder)) continue;
        std::cerr << "write-templates: can't make " << name.str() << '\n';
        return EXIT_FAILURE;
    }
    return EXIT_SUCCESS;
}
