// The toolkit's dialogs for paper and printing, without the fields that would act twice, or not at all.
#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDir>
#include <QLineEdit>
#include <QLoggingCategory>
#include <QPageSetupDialog>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinter>
#include <QPushButton>
#include <QShortcut>

#include "platform/controls/form.h"
#include "platform/drawing/printing_inside.h"
#include "platform/web.h"
#include "platform/windows/alerts.h"
#include "platform/windows/view_inside.h"
#include "platform/windows/windows_inside.h"

namespace platform {

std::function<bool(Paper&)> paper_answerer;
std::function<bool(const PrintQuestion&, PrintJob&)> job_answerer;

namespace {

// Names and values in turn, as the dialog has chosen them for the print server.
constexpr auto kServerOptionsKey = QPrintEngine::PrintEnginePropertyKey(0xFE00);

// Hiding isn't enough: the dialog shows its fields again with each other printer.
void take_out_of_sight(QWidget& dialog, QWidget* field) {
    if (!field) return;
    auto* unseen = new QWidget(&dialog);
    unseen->hide();
    field->setParent(unseen);
}

// Margins are the score's, and pages per sheet the program's. The printer's properties are a dialog that is
// made only when it is asked for.
class PaperFieldsOnly : public QObject {
public:
    PaperFieldsOnly() { qApp->installEventFilter(this); }

    bool eventFilter(QObject* target, QEvent* event) override {
        auto* dialog = event->type() == QEvent::Polish ? qobject_cast<QDialog*>(target) : nullptr;
        if (const auto* margin = dialog ? dialog->findChild<QWidget*>("topMargin") : nullptr) {
            take_out_of_sight(*dialog, margin->parentWidget());
            take_out_of_sight(*dialog, dialog->findChild<QWidget*>("pagesPerSheetButtonGroup"));
        }
        return false;
    }
};

// The margins stay the printer's, though nobody looks at them: with smaller ones the toolkit would refuse
// each other paper that a person then chooses.
void load_paper(QPrinter& printer, const Paper& paper) {
    const QPageLayout layout = layout_of(paper);
    printer.setPageSize(layout.pageSize());
    printer.setPageOrientation(layout.orientation());
}

// A printer's properties begin with its usual paper, whatever the print dialog was given, and that would
// count as chosen. So they get the offered one when they open, and count only after OK.
class ChosenPaper : public QObject {
public:
    explicit ChosenPaper(const Paper& offered) : offered_(offered) { qApp->installEventFilter(this); }

    bool eventFilter(QObject* target, QEvent* event) override {
        auto* dialog = event->type() == QEvent::Show ? qobject_cast<QDialog*>(target) : nullptr;
        auto* sizes = dialog ? dialog->findChild<QComboBox*>("pageSizeCombo") : nullptr;
        if (!sizes || accepted_) return false;
        const QPageLayout::Orientation turned = layout_of(offered_).orientation();
        for (int index = 0; index < sizes->count(); ++index) {
            const auto size = sizes->itemData(index).value<QPageSize>();
            if (!size.isValid() || !same_paper(paper_of({size, turned, {}}), offered_)) continue;
            sizes->setCurrentIndex(index);
            break;  // others of the same size are less usual
        }
        connect(dialog, &QDialog::accepted, this, [this] { accepted_ = true; });
        return false;
    }

    std::optional<Paper> in(const QPrinter& printer) const {
        const Paper paper = paper_of(printer.pageLayout());
        return accepted_ && !same_paper(paper, offered_) ? std::optional(paper) : std::nullopt;
    }

private:
    const Paper offered_;
    bool accepted_ = false;
};

std::vector<std::pair<std::string, std::string>> server_options_of(const QPrinter& printer) {
    std::vector<std::pair<std::string, std::string>> options;
    const QStringList words = printer.printEngine()->property(kServerOptionsKey).toStringList();
    for (qsizetype i = 0; i + 1 < words.size(); i += 2)
        if (!words[i].startsWith("number-up") && words[i] != "page-set" && words[i] != "page-ranges")
            options.emplace_back(words[i].toStdString(), words[i + 1].toStdString());
    options.emplace_back("collate", printer.collateCopies() ? "true" : "false");
    const QPrinter::DuplexMode sides = printer.duplex();
    options.emplace_back("sides", sides == QPrinter::DuplexNone        ? "one-sided"
                                  : sides == QPrinter::DuplexShortSide ? "two-sided-short-edge"
                                                                       : "two-sided-long-edge");
    return options;
}

// The toolkit's own look at the file that is typed gives way to this one: only who asks knows which files the
// job writes.
void check_file(QPrintDialog& dialog, const PrintQuestion& question) {
    const auto* buttons = dialog.findChild<QDialogButtonBox*>();
    auto* file = dialog.findChild<QLineEdit*>("filename");
    if (!buttons || !file) return;
    QObject::disconnect(buttons, &QDialogButtonBox::accepted, &dialog, nullptr);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, [&dialog, &question, file] {
        const bool to_file = file->isEnabled();
        if (to_file) file->setText(QDir::home().filePath(file->text()));
        if (!to_file || question.accepts_file(file->text().toStdString())) dialog.accept();
    });
}

void take_choices(const QPrinter& printer, PrintJob& job) {
    const bool to_file = printer.outputFormat() == QPrinter::PdfFormat;
    job.file = to_file ? FilePath(printer.outputFileName().toStdString()) : FilePath();
    job.printer = printer.printerName().toStdString();
    job.copies = printer.copyCount();
    job.first_page = std::max(printer.fromPage(), 1);
    job.last_page = printer.toPage();
    job.options = server_options_of(printer);
}

int run_with_help(QDialog& dialog) {
    const QShortcut f1(Qt::Key_F1, &dialog, [] { OpenHelpItem("printing"); });
    return run_above(dialog);
}

}  // namespace

bool ask_paper(Paper& paper) {
    if (paper_answerer) return paper_answerer(paper);
    if (!somebody_can_answer()) return false;
    QPrinter any_paper;
    any_paper.setOutputFormat(QPrinter::PdfFormat);
    load_paper(any_paper, paper);
    PaperFieldsOnly fields;
    // It complains on the terminal about printers that are none.
    QLoggingCategory::defaultCategory()->setEnabled(QtWarningMsg, false);
    QPageSetupDialog dialog(&any_paper);
    QLoggingCategory::defaultCategory()->setEnabled(QtWarningMsg, true);
    if (run_with_help(dialog) != QDialog::Accepted) return false;
    paper = paper_of(any_paper.pageLayout());
    return true;
}

bool ask_job(const PrintQuestion& question, PrintJob& job) {
    if (job_answerer)
        return job_answerer(question, job) && (job.file.empty() || question.accepts_file(job.file));
    if (!somebody_can_answer()) return false;
    QPrinter printer;
    printer.setDocName(QString::fromStdString(job.name));
    load_paper(printer, question.paper);

    PaperFieldsOnly fields;
    const ChosenPaper paper(question.paper);
    QPrintDialog dialog(&printer);
    dialog.setOption(QAbstractPrintDialog::PrintPageRange);
    dialog.setMinMax(1, std::max(question.pages, 1));
    for (const char* name :
         {"pagesRadioButton", "pagesLineEdit", "pageSetLabel", "pageSetCombo", "reverse", "colorMode"})
        take_out_of_sight(dialog, dialog.findChild<QWidget*>(name));
    // Not by way of the printer, which would take the name as the wish for a file.
    if (auto* file = dialog.findChild<QLineEdit*>("filename"))
        file->setText(QString::fromStdString(question.proposed_file.string()));
    check_file(dialog, question);
    QWidget* tab = question.options ? widget_of(*question.options) : nullptr;
    if (tab) {
        tab->setWindowTitle(QString::fromStdString(question.options->title()));
        dialog.setOptionTabs({tab});
    }
    // In the list of printers, which stands first, Return only opens that list on many desktops.
    const auto* buttons = dialog.findChild<QDialogButtonBox*>();
    if (auto* print = buttons ? buttons->button(QDialogButtonBox::Ok) : nullptr) print->setFocus();
    const bool accepted = run_with_help(dialog) == QDialog::Accepted;
    if (tab) tab->setParent(nullptr);  // it stays the form's
    if (accepted) take_choices(printer, job), job.paper = paper.in(printer);
    return accepted;
}

}  // namespace platform
