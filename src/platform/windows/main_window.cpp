#include "platform/windows/main_window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QMenuBar>
#include <QScreen>
#include <QSessionManager>
#include <QStatusBar>
#include <cstring>

#include "platform/event_inside.h"
#include "platform/event_loop.h"
#include "platform/windows/document_area.h"
#include "platform/windows/main_window_inside.h"
#include "platform/windows/windows_inside.h"

namespace platform {

namespace {

MainWindow* the_one = nullptr;

constexpr char kPlacesMark[] = {'T', 'Q', 'W', '1'};

void append(std::vector<std::byte>& bytes, const QByteArray& part) {
    const uint32_t size = uint32_t(part.size());
    const auto* head = reinterpret_cast<const std::byte*>(&size);
    const auto* data = reinterpret_cast<const std::byte*>(part.constData());
    bytes.insert(bytes.end(), head, head + sizeof size);
    bytes.insert(bytes.end(), data, data + part.size());
}

// Takes the next part off the front; false when the bytes end before it does.
bool take(const std::byte*& at, const std::byte* end, QByteArray& part) {
    uint32_t size;
    if (end - at < std::ptrdiff_t(sizeof size)) return false;
    std::memcpy(&size, at, sizeof size);
    at += sizeof size;
    if (end - at < std::ptrdiff_t(size)) return false;
    part = QByteArray(reinterpret_cast<const char*>(at), size);
    at += size;
    return true;
}

}  // namespace

void MainFrame::closeEvent(QCloseEvent* event) {
    event->ignore();
    if (main_.on_close)
        post(main_.on_close);  // it may open a dialog, which must not stand on this event
    else
        quit();
}

void MainFrame::keyPressEvent(QKeyEvent* event) { event->setAccepted(pass_on_key(nullptr)); }

void MainFrame::keyReleaseEvent(QKeyEvent* event) {
    if (!event->isAutoRepeat() && main_.on_key) main_.on_key(event_at_hand());
}

MainWindow::MainWindow() : inside_(std::make_unique<Inside>(*this)) {
    the_one = this;
    QMainWindow& window = inside_->window;
    window.setWindowTitle(QApplication::applicationName());
    // The desktop's own frame needs room too.
    constexpr QSize kUsualSize(1280, 860), kFrame(16, 64);
    const bool has_screen = QApplication::platformName() != "offscreen";
    window.resize(has_screen ? kUsualSize.boundedTo(window.screen()->availableSize() - kFrame) : kUsualSize);
    window.setDockNestingEnabled(true);
    window.setTabPosition(Qt::AllDockWidgetAreas, QTabWidget::North);
    // So that a palette at the lower edge needs no room below the tall ones at the sides.
    window.setCorner(Qt::BottomLeftCorner, Qt::LeftDockWidgetArea);
    window.setCorner(Qt::BottomRightCorner, Qt::RightDockWidgetArea);
    inside_->documents = new DocumentArea(&window);
    window.setCentralWidget(inside_->documents);
    redraw_menu_bar();
    QObject::connect(qApp, &QApplication::applicationStateChanged, &window,
                     [this](Qt::ApplicationState state) {
                         if (on_program_active) on_program_active(state == Qt::ApplicationActive);
                     });
    QObject::connect(qApp, &QApplication::commitDataRequest, &window, [this](QSessionManager& session) {
        if (!on_end_of_session || !session.allowsInteraction()) return;
        bool may_end = false;
        guarded([&] { may_end = on_end_of_session(); });
        may_end ? session.release() : session.cancel();  // the two exclude each other
    });
}

MainWindow::~MainWindow() { the_one = nullptr; }

MainWindow* MainWindow::the() { return the_one; }

void MainWindow::show() { inside_->window.show(); }

void MainWindow::bring_to_front() {
    QMainWindow& window = inside_->window;
    window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
    window.raise();
    window.activateWindow();
}

Rect MainWindow::document_area() const {
    const QWidget& area = *inside_->documents;
    const QPointF corner = area.mapToGlobal(QPointF(0, 0));
    return {corner.x(), corner.y(), corner.x() + area.width(), corner.y() + area.height()};
}

void MainWindow::tile_documents() { inside_->documents->tile(); }
void MainWindow::stack_documents() { inside_->documents->stack(); }

std::vector<std::byte> MainWindow::save_places() const {
    std::vector<std::byte> bytes(sizeof kPlacesMark);
    std::memcpy(bytes.data(), kPlacesMark, sizeof kPlacesMark);
    append(bytes, inside_->window.saveGeometry());
    append(bytes, inside_->window.saveState());
    return bytes;
}

bool MainWindow::restore_places(const std::vector<std::byte>& places) {
    QByteArray geometry, state;
    const std::byte* at = places.data();
    const std::byte* end = at + places.size();
    if (places.size() < sizeof kPlacesMark || std::memcmp(at, kPlacesMark, sizeof kPlacesMark) != 0)
        return false;
    at += sizeof kPlacesMark;
    if (!take(at, end, geometry) || !take(at, end, state)) return false;
    if (!inside_->window.restoreState(state)) return false;
    inside_->window.restoreGeometry(geometry);
    // Which palettes are in sight is the program's to say, not that of the saved places.
    set_palettes_in_sight(true);
    return true;
}

bool MainWindow::save_picture(const std::string& path) {
    return inside_->window.grab().save(QString::fromStdString(path), "PNG");
}

}  // namespace platform
