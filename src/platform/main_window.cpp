#include "platform/main_window.h"

#include <QDockWidget>
#include <QMainWindow>
#include <QMdiArea>
#include <QMenuBar>

namespace platform {

struct MainWindow::Inside {
    QMainWindow window;
    QMdiArea* documents = new QMdiArea(&window);
    QDockWidget* palettes = new QDockWidget("Tools", &window);
};

MainWindow::MainWindow() : inside_(std::make_unique<Inside>()) {
    QMainWindow& window = inside_->window;
    window.setWindowTitle("Tamsor Quillet");
    window.resize(1280, 860);
    window.menuBar()->addMenu("&File")->addAction("&Quit", &window, &QWidget::close);
    window.setCentralWidget(inside_->documents);
    window.addDockWidget(Qt::LeftDockWidgetArea, inside_->palettes);
}

MainWindow::~MainWindow() = default;

void MainWindow::show() { inside_->window.show(); }

bool MainWindow::save_picture(const std::string& path) {
    return inside_->window.grab().save(QString::fromStdString(path), "PNG");
}

}  // namespace platform
