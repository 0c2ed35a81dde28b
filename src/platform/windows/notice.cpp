#include "platform/windows/notice.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QFrame>
#include <QGridLayout>
#include <QThread>
#include <QWindow>
#include <stdexcept>

#include "platform/controls/form.h"
#include "platform/windows/alerts.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

// No splash screen: showing one lets the toolkit handle keys that belong behind the work being announced.
struct NoticeFrame : QFrame {
    NoticeFrame()
        : QFrame(nullptr, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus |
                              Qt::WindowStaysOnTopHint) {
        setAttribute(Qt::WA_X11NetWmWindowTypeSplash);
    }
};

}  // namespace

struct Notice::Inside {
    NoticeFrame frame;
    std::unique_ptr<Form> form;
};

Notice::Notice(int16_t dialog) : inside_(std::make_unique<Inside>()) {
    inside_->form = Form::read(dialog);
    if (!inside_->form) throw std::logic_error("there is no dialog " + std::to_string(dialog));
    inside_->frame.setAttribute(Qt::WA_ShowWithoutActivating);
    inside_->frame.setFrameShape(QFrame::StyledPanel);
    auto* layout = new QGridLayout(&inside_->frame);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(widget_of(*inside_->form));
}

Notice::~Notice() = default;

void Notice::hide_all() {
    for (QWidget* window : QApplication::topLevelWidgets())
        if (dynamic_cast<NoticeFrame*>(window)) window->hide();
}

Form& Notice::form() const { return *inside_->form; }

void Notice::show() {
    constexpr int kLongestWait = 200;  // milliseconds, for the display to make room
    if (!somebody_can_answer()) return;
    QFrame& frame = inside_->frame;
    if (!frame.isVisible()) {
        frame.show();
        for (const QDeadlineTimer wait(kLongestWait);
             !frame.windowHandle()->isExposed() && !wait.hasExpired();) {
            QThread::msleep(2);
            QApplication::processEvents(QEventLoop::ExcludeUserInputEvents |
                                        QEventLoop::ExcludeSocketNotifiers);
        }
    }
    frame.repaint();
}

}  // namespace platform
