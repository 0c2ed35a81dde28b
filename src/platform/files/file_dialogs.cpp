#include "platform/files/file_dialogs.h"

#include <QCheckBox>
#include <QDir>
#include <QFileDialog>
#include <QGridLayout>
#include <QLineEdit>
#include <QStandardPaths>
#include <QUrl>
#include <algorithm>
#include <utility>

#include "platform/texts.h"
#include "platform/windows/alerts.h"
#include "platform/windows/windows_inside.h"

namespace platform {

namespace {

constexpr int32_t kReplaceFileAlert = 1;

FileAnswerer replacement;
FilePath last_folder;

QString documents_folder() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    return QDir(folder).exists() ? folder : QDir::homePath();
}

QString to_qt(const std::string& text) { return QString::fromStdString(text); }

// Sticks and disks that are plugged in stand beside the home folder. The toolkit keeps the list, also when
// they are gone.
void show_drives(QFileDialog& files) {
    QList<QUrl> places = files.sidebarUrls();
    places.removeIf([](const QUrl& place) {
        return place.toLocalFile().startsWith("/media/") && !QDir(place.toLocalFile()).exists();
    });
    const QDir drives("/media/" + qEnvironmentVariable("USER"));
    for (const QString& name : drives.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
        if (const QUrl drive = QUrl::fromLocalFile(drives.filePath(name)); !places.contains(drive))
            places << drive;
    files.setSidebarUrls(places);
}

QStringList filters(const std::vector<FileChoice>& choices) {
    QStringList filters;
    for (const FileChoice& choice : choices) {
        QStringList patterns;
        for (const std::string& extension : choice.extensions) patterns << "*." + to_qt(extension);
        filters << to_qt(choice.name) + " (" + (patterns.empty() ? "*" : patterns.join(' ')) + ")";
    }
    return filters;
}

// Qt's own case folding, so that "TQS" counts as "tqs".
bool has_extension(const FilePath& file, const FileChoice& choice) {
    const QString extension = to_qt(file.extension().string()).toLower();
    return choice.extensions.empty() ||
           std::any_of(choice.extensions.begin(), choice.extensions.end(),
                       [&](const std::string& its) { return extension == "." + to_qt(its); });
}

// Who types "tune.mid" means a MIDI file, whatever kind is chosen.
size_t kind_of_new_file(const FilePath& file, const std::vector<FileChoice>& choices, size_t chosen) {
    const auto has_its_extension = [&](const FileChoice& choice) {
        return !choice.extensions.empty() && has_extension(file, choice);
    };
    if (chosen >= choices.size() || has_extension(file, choices[chosen])) return chosen;
    const auto typed = std::ranges::find_if(choices, has_its_extension);
    return typed == choices.end() ? chosen : size_t(typed - choices.begin());
}

// The system's own dialog, unless it needs our box.
struct Dialog {
    explicit Dialog(const FileQuestion& question) : files(nullptr, to_qt(question.title)) {
        using Asks = FileQuestion::Asks;
        files.setAcceptMode(question.asks == Asks::kNewFile ? QFileDialog::AcceptSave
                                                            : QFileDialog::AcceptOpen);
        files.setFileMode(question.asks == Asks::kFolder    ? QFileDialog::Directory
                          : question.asks == Asks::kNewFile ? QFileDialog::AnyFile
                          : question.asks == Asks::kFiles   ? QFileDialog::ExistingFiles
                                                            : QFileDialog::ExistingFile);
        files.setOption(QFileDialog::ShowDirsOnly, question.asks == Asks::kFolder);
        files.setOption(QFileDialog::DontConfirmOverwrite);  // the name may still get an extension
        const FilePath& folder = question.folder.empty() ? last_folder : question.folder;
        // One that is gone, as on a stick that was pulled out, would leave the person somewhere above it.
        const bool is_there = !folder.empty() && QDir(to_qt(folder.string())).exists();
        files.setDirectory(is_there ? to_qt(folder.string()) : documents_folder());
        show_drives(files);
        if (!question.name.empty()) files.selectFile(to_qt(question.name));
        names = filters(question.choices);
        if (!names.empty()) files.setNameFilters(names);
        if (question.choice < question.choices.size())
            files.selectNameFilter(names[static_cast<qsizetype>(question.choice)]);
        if (question.asks == Asks::kNewFile)
            QObject::connect(&files, &QFileDialog::filterSelected,
                             [this, &question] { follow_choice(question); });
        if (question.checkbox.empty()) return;
        files.setOption(QFileDialog::DontUseNativeDialog);
        box = new QCheckBox(to_qt(question.checkbox), &files);
        box->setChecked(question.checked);
        if (auto* grid = qobject_cast<QGridLayout*>(files.layout()))
            grid->addWidget(box, grid->rowCount(), 0, 1, -1);
    }

    size_t choice() const {
        return static_cast<size_t>(std::max<qsizetype>(0, names.indexOf(files.selectedNameFilter())));
    }

    // The toolkit's own dialog takes quotes for several names and would keep what stands in the first ones.
    FilePath new_file() const {
        const auto* typed = files.findChild<QLineEdit*>("fileNameEdit");
        return (typed && typed->text().contains('"') ? files.directory().absoluteFilePath(typed->text())
                                                     : files.selectedFiles().front())
            .toStdString();
    }

    // Another kind was chosen: the name that stands there gets its extension.
    void follow_choice(const FileQuestion& question) {
        const QStringList selected = files.selectedFiles();
        if (selected.empty() || question.choices[choice()].extensions.empty()) return;
        FilePath name = FilePath(selected.front().toStdString()).filename();
        for (const FileChoice& before : question.choices)
            if (!before.extensions.empty() && has_extension(name, before))
                return files.selectFile(
                    to_qt(name.replace_extension(question.choices[choice()].extensions.front()).string()));
    }

    QFileDialog files;
    QStringList names;
    QCheckBox* box = nullptr;
};

bool may_replace(const FilePath& file) {
    std::error_code error;
    return !std::filesystem::exists(file, error) ||
           show_alert(alert(kReplaceFileAlert, {file.filename().string()})) == 1;
}

FileAnswer ask_person(const FileQuestion& question) {
    if (!somebody_can_answer()) return {};
    Dialog dialog(question);
    FileAnswer answer;
    if (run_above(dialog.files, question.over) != QDialog::Accepted) return answer;
    for (const QString& file : dialog.files.selectedFiles()) answer.files.emplace_back(file.toStdString());
    answer.choice = dialog.choice();
    if (question.asks == FileQuestion::Asks::kNewFile) {
        answer.files = {dialog.new_file()};
        answer.choice = kind_of_new_file(answer.files.front(), question.choices, answer.choice);
    }
    answer.checked = dialog.box && dialog.box->isChecked();
    return answer;
}

}  // namespace

FileAnswer ask_for_files(const FileQuestion& question) {
    using Asks = FileQuestion::Asks;
    const bool leads = question.folder.empty() || question.asks == Asks::kNewFile;
    FileQuestion again = question;
    while (FileAnswer answer = replacement ? replacement(again) : ask_person(again)) {
        FilePath& file = answer.files.front();
        if (leads) last_folder = file.parent_path();
        if (question.asks != Asks::kNewFile) return answer;
        if (answer.choice < question.choices.size() && !has_extension(file, question.choices[answer.choice]))
            file += "." + question.choices[answer.choice].extensions.front();
        if (may_replace(file)) return answer;
        again.folder = last_folder;
        again.name = file.filename().string();
        again.choice = answer.choice;
        again.checked = answer.checked;
    }
    return {};
}

FileAnswerer replace_file_dialogs(FileAnswerer answerer) {
    return std::exchange(replacement, std::move(answerer));
}

bool save_file_dialog_picture(const FileQuestion& question, const std::string& path) {
    Dialog dialog(question);
    dialog.files.show();
    return dialog.files.grab().save(to_qt(path), "PNG");
}

}  // namespace platform
