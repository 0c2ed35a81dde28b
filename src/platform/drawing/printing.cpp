#include "platform/drawing/printing.h"

#include <QApplication>
#include <QDataStream>
#include <QIODevice>
#include <QPageSetupDialog>
#include <QPrintDialog>
#include <QPrinter>
#include <optional>

#include "platform/drawing/canvas_inside.h"

namespace platform {

namespace {

constexpr quint32 kPaperMark = 0x54515031;                     // "TQP1"
constexpr double kSmallestPaper = 10, kLargestPaper = 20'000;  // points

bool sound_side(double points) { return points >= kSmallestPaper && points <= kLargestPaper; }

}  // namespace

struct Printer::Inside {
    QPrinter printer{QPrinter::HighResolution};
    std::unique_ptr<QPainter> painter;
    std::optional<Canvas> page;

    void close() {
        page.reset();
        painter.reset();
    }
};

Printer::Printer() : inside_(std::make_unique<Inside>()) { inside_->printer.setFullPage(true); }
Printer::~Printer() { inside_->close(); }

bool Printer::ask_paper() {
    return QPageSetupDialog(&inside_->printer, QApplication::activeWindow()).exec() == QDialog::Accepted;
}

bool Printer::ask_job(int pages) {
    QPrintDialog dialog(&inside_->printer, QApplication::activeWindow());
    dialog.setMinMax(1, std::max(pages, 1));
    dialog.setOption(QAbstractPrintDialog::PrintPageRange);
    return dialog.exec() == QDialog::Accepted;
}

Paper Printer::paper() const {
    const QPageLayout layout = inside_->printer.pageLayout();
    const QSizeF size = layout.fullRect(QPageLayout::Point).size();
    const QMarginsF least = layout.minimumMargins();  // in the layout's unit
    const double unit = layout.units() == QPageLayout::Point ? 1 : size.width() / layout.fullRect().width();
    return {size.width(),
            size.height(),
            {least.left() * unit, least.top() * unit, size.width() - least.right() * unit,
             size.height() - least.bottom() * unit}};
}

void Printer::set_paper(double width, double height) {
    if (!sound_side(width) || !sound_side(height)) return;
    const QSizeF upright(std::min(width, height), std::max(width, height));
    inside_->printer.setPageSize(QPageSize(upright, QPageSize::Point, QString(), QPageSize::FuzzyMatch));
    inside_->printer.setPageOrientation(width > height ? QPageLayout::Landscape : QPageLayout::Portrait);
}

double Printer::dots_per_inch() const { return inside_->printer.resolution(); }

bool Printer::set_dots_per_inch(int dots) {
    const bool free = inside_->printer.outputFormat() == QPrinter::PdfFormat;
    if (dots <= 0 || (!free && !inside_->printer.supportedResolutions().contains(dots))) return false;
    inside_->printer.setResolution(dots);
    return true;
}

int Printer::copies() const { return inside_->printer.copyCount(); }
void Printer::set_copies(int copies) { inside_->printer.setCopyCount(std::max(copies, 1)); }
int Printer::first_page() const { return std::max(inside_->printer.fromPage(), 1); }
int Printer::last_page() const { return inside_->printer.toPage(); }
void Printer::set_pages(int first, int last) { inside_->printer.setFromTo(first, last); }
void Printer::set_job_name(const std::string& name) {
    inside_->printer.setDocName(QString::fromStdString(name));
}

std::string Printer::file() const { return inside_->printer.outputFileName().toStdString(); }

void Printer::print_to_file(const std::string& path) {
    inside_->printer.setOutputFormat(path.empty() ? QPrinter::NativeFormat : QPrinter::PdfFormat);
    inside_->printer.setOutputFileName(QString::fromStdString(path));
}

std::vector<std::byte> Printer::save_paper() const {
    const Paper sheet = paper();
    QByteArray bytes;
    QDataStream(&bytes, QIODevice::WriteOnly) << kPaperMark << sheet.width << sheet.height;
    const auto* data = reinterpret_cast<const std::byte*>(bytes.constData());
    return {data, data + bytes.size()};
}

bool Printer::restore_paper(const std::vector<std::byte>& saved) {
    QDataStream stream(QByteArray(reinterpret_cast<const char*>(saved.data()), qsizetype(saved.size())));
    quint32 mark = 0;
    double width = 0, height = 0;
    stream >> mark >> width >> height;
    if (stream.status() != QDataStream::Ok || mark != kPaperMark || !sound_side(width) || !sound_side(height))
        return false;
    set_paper(width, height);
    return true;
}

Canvas* Printer::next_page() {
    Inside& job = *inside_;
    job.page.reset();
    if (!job.painter) {
        job.painter = std::make_unique<QPainter>();
        if (!job.painter->begin(&job.printer)) return job.painter.reset(), nullptr;
    } else if (!job.printer.newPage()) {
        return nullptr;
    }
    job.painter->resetTransform();
    job.painter->setClipping(false);
    job.page.emplace(std::make_unique<Canvas::Inside>(*job.painter));
    return &*job.page;
}

bool Printer::finish() {
    inside_->page.reset();
    const bool printed =
        inside_->painter && inside_->painter->end() && inside_->printer.printerState() != QPrinter::Error;
    inside_->close();
    return printed;
}

void Printer::cancel() {
    inside_->printer.abort();
    inside_->close();
}

}  // namespace platform
