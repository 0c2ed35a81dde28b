#include "platform/drawing/printing.h"

#include <cups/cups.h>

#include <QBuffer>
#include <QDataStream>
#include <QGuiApplication>
#include <QPdfWriter>
#include <QPrinter>
#include <QPrinterInfo>
#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "platform/drawing/canvas_inside.h"
#include "platform/drawing/printing_inside.h"

namespace platform {

namespace {

constexpr quint32 kPaperMark = 0x54515031;                     // "TQP1"
constexpr double kSmallestPaper = 10, kLargestPaper = 20'000;  // points
constexpr double kPaperTolerance = 3.5;
constexpr double kPointsPerMillimetre = 72 / 25.4;

bool sound_side(double points) { return points >= kSmallestPaper && points <= kLargestPaper; }

QSizeF upright_size(const Paper& paper) {
    return {std::min(paper.width, paper.height), std::max(paper.width, paper.height)};
}

QPageLayout turned_as(const Paper& paper, const QPageSize& size) {
    return {size, paper.landscape() ? QPageLayout::Landscape : QPageLayout::Portrait, {}};
}

QPrinterInfo printer_of(const PrintJob& job) {
    return job.printer.empty() ? QPrinterInfo::defaultPrinter()
                               : QPrinterInfo::printerInfo(QString::fromStdString(job.printer));
}

// Under the printer's own name for it; not valid when it has none such.
QPageSize size_on(const QPrinterInfo& printer, const Paper& paper) {
    for (const QPageSize& size : printer.supportedPageSizes())
        if (same_paper(paper_of(turned_as(paper, size)), paper)) return size;
    return {};
}

class ServerOptions {
public:
    ServerOptions() = default;
    ~ServerOptions() { cupsFreeOptions(count, options); }
    ServerOptions(const ServerOptions&) = delete;
    ServerOptions& operator=(const ServerOptions&) = delete;

    void set(const std::string& name, const std::string& value) {
        count = cupsAddOption(name.c_str(), value.c_str(), count, &options);
    }

    int count = 0;
    cups_option_t* options = nullptr;
};

std::string media_name(const QPrinterInfo& printer, const Paper& paper) {
    if (const QPageSize size = size_on(printer, paper); size.isValid()) return size.key().toStdString();
    const QSize size = upright_size(paper).toSize();
    return "Custom." + std::to_string(size.width()) + "x" + std::to_string(size.height());
}

// The server turns a landscape page to fit its sheet.
std::optional<PrintFailure> send_to_printer(const PrintJob& job, const Paper& paper, std::string_view pdf) {
    const QPrinterInfo printer = printer_of(job);
    if (printer.isNull()) return PrintFailure{PrintFailure::kNoPrinter, {}};
    const FilePath spooled = temporary_folder() / "print job.pdf";
    if (const std::error_code error = replace_file(spooled, pdf))
        return PrintFailure{PrintFailure::kFile, {}, error};

    ServerOptions options;
    for (const auto& [name, value] : job.options) options.set(name, value);
    options.set("media", media_name(printer, paper));
    options.set("copies", std::to_string(job.copies));
    options.set("print-scaling", "none");
    // What follows a slash names a set of options for the queue before it.
    const std::string queue = printer.printerName().section('/', 0, 0).toStdString();
    std::optional<PrintFailure> failure;
    if (!cupsPrintFile(queue.c_str(), spooled.c_str(), job.name.c_str(), options.count, options.options))
        failure = {PrintFailure::kRefused, cupsLastErrorString() ? cupsLastErrorString() : ""};
    std::error_code ignored;
    std::filesystem::remove(spooled, ignored);
    return failure;
}

}  // namespace

QPageLayout layout_of(const Paper& paper) {
    return turned_as(paper, QPageSize(upright_size(paper), QPageSize::Point, {}, QPageSize::FuzzyMatch));
}

// By way of millimetres, since the toolkit rounds points.
Paper paper_of(const QPageLayout& layout) {
    QSizeF size = layout.pageSize().size(QPageSize::Millimeter) * kPointsPerMillimetre;
    if (layout.orientation() == QPageLayout::Landscape) size.transpose();
    return {size.width(), size.height()};
}

bool same_paper(const Paper& a, const Paper& b) {
    return std::abs(a.width - b.width) <= kPaperTolerance && std::abs(a.height - b.height) <= kPaperTolerance;
}

std::vector<std::byte> save_paper(const Paper& paper) {
    QByteArray bytes;
    QDataStream(&bytes, QIODevice::WriteOnly) << kPaperMark << paper.width << paper.height;
    const auto* data = reinterpret_cast<const std::byte*>(bytes.constData());
    return {data, data + bytes.size()};
}

std::optional<Paper> restore_paper(std::span<const std::byte> saved) {
    QDataStream stream(QByteArray(reinterpret_cast<const char*>(saved.data()), qsizetype(saved.size())));
    quint32 mark = 0;
    double width = 0, height = 0;
    stream >> mark >> width >> height;
    if (stream.status() != QDataStream::Ok || mark != kPaperMark || !sound_side(width) || !sound_side(height))
        return std::nullopt;
    return Paper{width, height};
}

Paper paper_for(const PrintJob& job, const Paper& wanted) {
    const Paper& asked = job.paper ? *job.paper : wanted;
    Paper paper{std::clamp(asked.width, kSmallestPaper, kLargestPaper),
                std::clamp(asked.height, kSmallestPaper, kLargestPaper)};
    const QPrinterInfo info = job.file.empty() ? printer_of(job) : QPrinterInfo();
    if (info.isNull()) return paper;

    QPageSize size = size_on(info, paper);
    if (!size.isValid() && !(job.paper && info.supportsCustomPageSizes())) size = info.defaultPageSize();
    if (!size.isValid()) return paper;
    if (const Paper own = paper_of(turned_as(paper, size)); !same_paper(own, paper)) paper = own;

    QPrinter printer(info);
    printer.setPageSize(size);
    QPageLayout layout = printer.pageLayout();
    layout.setUnits(QPageLayout::Point);
    const QMarginsF least = layout.minimumMargins();
    // Which way a landscape page is turned is the printer's choice.
    const double ends = std::max(least.top(), least.bottom()), sides = std::max(least.left(), least.right());
    const QMarginsF margins = paper.landscape() ? QMarginsF(ends, sides, ends, sides) : least;
    paper.printable = {margins.left(), margins.top(), paper.width - margins.right(),
                       paper.height - margins.bottom()};
    return paper;
}

struct Printer::Inside {
    PrintJob job;
    Paper paper;
    QBuffer pdf;
    QPdfWriter writer{&pdf};
    QPainter painter;
    std::optional<Canvas> page;
};

Printer::Printer(PrintJob job, const Paper& paper, int dots_per_inch) : inside_(std::make_unique<Inside>()) {
    inside_->job = std::move(job);
    inside_->paper = paper;
    inside_->pdf.open(QIODevice::WriteOnly);
    QPdfWriter& writer = inside_->writer;
    writer.setTitle(QString::fromStdString(inside_->job.name));
    writer.setCreator(QGuiApplication::applicationDisplayName());
    writer.setResolution(dots_per_inch);
    writer.setPageLayout(
        turned_as(paper, QPageSize(upright_size(paper), QPageSize::Point, {}, QPageSize::ExactMatch)));
}

Printer::~Printer() = default;

Canvas& Printer::next_page() {
    Inside& job = *inside_;
    job.page.reset();
    if (!(job.painter.isActive() ? job.writer.newPage() : job.painter.begin(&job.writer)))
        throw std::runtime_error("A page of the print job can't be begun.");
    job.painter.resetTransform();
    job.painter.setClipping(false);
    job.painter.setRenderHint(QPainter::LosslessImageRendering);  // else pictures become JPEGs
    return job.page.emplace(std::make_unique<Canvas::Inside>(job.painter));
}

std::optional<PrintFailure> Printer::finish() {
    inside_->page.reset();
    if (!inside_->painter.isActive()) return std::nullopt;
    inside_->painter.end();
    const std::string_view pdf(inside_->pdf.data().constData(), size_t(inside_->pdf.data().size()));
    if (inside_->job.file.empty()) return send_to_printer(inside_->job, inside_->paper, pdf);
    if (const std::error_code error = replace_file(inside_->job.file, pdf))
        return PrintFailure{PrintFailure::kFile, {}, error};
    return std::nullopt;
}

}  // namespace platform
