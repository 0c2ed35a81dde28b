#include "app/setup/exercises/exercise_library.h"

#include <algorithm>
#include <string_view>

#include "engine/utility/files/ini_file.h"

namespace {

constexpr std::string_view kFolderName = "Exercises", kListName = "Exercises.cfg", kScoreEnding = ".tqs";
constexpr const char* kNoPlace = "void";

// Names that differ only in case are different exercises.
class KCExerciseWizardINIFile : public Brightplay::INIFile {
public:
    using INIFile::INIFile;

private:
    bool Compare(const Brightplay::CharString& a, const Brightplay::CharString& b) const override {
        return a.str() == b.str();
    }
};

// Takes the label up to the next comma from the front of a path.
std::string take_label(std::string_view& path) {
    path.remove_prefix(std::min(path.find_first_not_of(' '), path.size()));
    const std::string_view label = path.substr(0, path.find(','));
    path.remove_prefix(std::min(label.size() + 1, path.size()));
    return std::string(label);
}

KCExerciseTreeItem& item_at(KCExerciseTreeItem& root, std::string_view path) {
    KCExerciseTreeItem* item = &root;
    for (std::string label; !(label = take_label(path)).empty();) {
        int child = item->IsChildItem(label);
        if (child < 0) {
            KCExerciseTreeItem added;
            added.label = label;
            child = item->AddChild(std::move(added));
        }
        item = item->children[size_t(child)].get();
    }
    return *item;
}

void insert_children(KCTreeControl& tree, const KCExerciseTreeItem& group, const KCTreeControlItem* row) {
    for (const auto& item : group.children) {
        const KCTreeControlItem inserted =
            tree.InsertItemAtEnd(row ? *row : KCTreeControlItem(), item->label, intptr_t(item.get()),
                                 !item->children.empty(), row != nullptr);
        insert_children(tree, *item, &inserted);
    }
}

}  // namespace

int KCExerciseTreeItem::IsChildItem(const std::string& wanted) const {
    const auto found = std::ranges::find(children, wanted, [](const auto& child) { return child->label; });
    return found == children.end() ? -1 : int(found - children.begin());
}

platform::FilePath GetExercisesPath() { return platform::installed_data_folder() / kFolderName; }

platform::FilePath FileOfExercise(const platform::FilePath& folder, const std::string& name) {
    const bool leads_away = name.find('/') != name.npos || name.find("..") != name.npos;
    return name.empty() || leads_away ? platform::FilePath() : folder / (name + std::string(kScoreEnding));
}

void KCExerciseTreeList::Load(const platform::FilePath& folder) {
    root = {};
    const KCExerciseWizardINIFile file(Brightplay::HFile(folder, kListName));
    const auto sections = file.ReadSections();
    // The first section is about the list itself.
    for (size_t i = 1; i < sections.size(); ++i) {
        const Brightplay::CharString& name = sections[i];
        const std::string path = file.ReadString(name, "C", kNoPlace).str();
        if (path == kNoPlace) continue;
        KCExerciseTreeItem& item = item_at(root, path);
        if (&item == &root) continue;
        item.name = name.str();
        item.path = path;
        item.tuplet = file.ReadBool(name, "T", false);
        item.description = file.ReadBool(name, "D", false);
        item.rhythm = file.ReadBool(name, "R", false);
        item.minor = file.ReadInteger(name, "K", 0) > 0;
    }
}

void KCExerciseTreeList::InitializeTreeCtrl(KCTreeControl& tree) const {
    insert_children(tree, root, nullptr);
}
