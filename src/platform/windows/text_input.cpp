#include "platform/windows/text_input.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <utility>

#include "platform/windows/view_inside.h"

namespace platform {

class TextInput::Watcher : public QObject {
public:
    Watcher(TextInput& input, QWidget* widget) : widget(widget), input_(input) {}

    bool has_keys() const { return widget && QGuiApplication::focusObject() == widget; }
    void compose(std::string text) {
        if (std::exchange(composition, text) != text && input_.on_compose) input_.on_compose();
    }

    const QPointer<QWidget> widget;
    std::string composition;
    QRectF caret;

private:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::InputMethod) return take(static_cast<QInputMethodEvent&>(*event)), true;
        if (event->type() != QEvent::InputMethodQuery) return false;
        auto& query = static_cast<QInputMethodQueryEvent&>(*event);
        query.setValue(Qt::ImEnabled, true);
        query.setValue(Qt::ImHints, int(Qt::ImhNone));
        query.setValue(Qt::ImCursorRectangle, caret);
        query.accept();
        return true;
    }

    void take(const QInputMethodEvent& event) {
        const QPointer<Watcher> alive(this);
        if (!event.commitString().isEmpty()) {
            compose({});
            if (const auto commit = input_.on_commit) commit(event.commitString().toStdString());
        }
        if (alive) compose(event.preeditString().toStdString());
    }

    TextInput& input_;
};

TextInput::TextInput(View& view) : watcher_(std::make_unique<Watcher>(*this, widget_of(view))) {
    watcher_->widget->installEventFilter(watcher_.get());
    watcher_->widget->setAttribute(Qt::WA_InputMethodEnabled);
}

TextInput::~TextInput() {
    if (!watcher_->widget) return;
    watcher_->widget->removeEventFilter(watcher_.get());
    if (watcher_->has_keys()) QGuiApplication::inputMethod()->reset();
    watcher_->widget->setAttribute(Qt::WA_InputMethodEnabled, false);
}

const std::string& TextInput::composition() const { return watcher_->composition; }

void TextInput::finish() {
    if (watcher_->composition.empty()) return;
    const QPointer<Watcher> watcher(watcher_.get());
    if (watcher->has_keys()) QGuiApplication::inputMethod()->commit();
    if (watcher) watcher->compose({});
}

void TextInput::set_caret(const Rect& place) {
    const QRectF caret(place.left, place.top, place.width(), place.height());
    if (std::exchange(watcher_->caret, caret) != caret && watcher_->has_keys())
        QGuiApplication::inputMethod()->update(Qt::ImCursorRectangle);
}

}  // namespace platform
