#include "platform/instruments/own_editor.h"

#include <lv2/data-access/data-access.h>
#include <lv2/instance-access/instance-access.h>
#include <lv2/ui/ui.h>
#include <xcb/xcb.h>

#include <QGuiApplication>
#include <QWidget>
#include <QWindow>
#include <cmath>
#include <cstdlib>

#include "platform/event_loop.h"
#include "platform/files/shared_library.h"
#include "platform/instruments/instrument_inside.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

constexpr int kFrameMs = 33;

// A window of X, in which the plug-in's code paints and answers the mouse.
class OwnEditor final : public View {
public:
    OwnEditor(Instrument& instrument, QWindow& place)
        : View(std::make_unique<View::Inside>()), instrument_(instrument), place_(place) {
        inside().widget = QWidget::createWindowContainer(&place);
    }
    ~OwnEditor() override {
        frames_.stop();
        if (editor_) code_->cleanup(editor_);
    }

    bool start(const LilvUI& described) {
        code_ = find_code(described);
        if (!code_) return false;
        LilvInstance* plug_in = instrument_.inside().instance.get();
        data_access_ = {lilv_instance_get_descriptor(plug_in)->extension_data};
        const LV2_Feature parent{LV2_UI__parent, reinterpret_cast<void*>(place_.winId())},
            idle{LV2_UI__idleInterface, nullptr},
            instance{LV2_INSTANCE_ACCESS_URI, lilv_instance_get_handle(plug_in)},
            data{LV2_DATA_ACCESS_URI, &data_access_};
        editor_ = code_->instantiate(
            code_, lilv_instance_get_uri(plug_in), path_of(lilv_ui_get_bundle_uri(&described)).c_str(), write,
            this, &window_, instrument_.inside().features.list({&parent, &idle, &instance, &data}).data());
        if (!editor_) return false;
        idle_ = static_cast<const LV2UI_Idle_Interface*>(
            code_->extension_data ? code_->extension_data(LV2_UI__idleInterface) : nullptr);
        shown_values_.resize(instrument_.inside().ports.size(), NAN);
        fit();
        show_values();
        frames_.repeat(kFrameMs);
        return true;
    }

private:
    static std::string path_of(const LilvNode* uri) {
        const std::unique_ptr<char, FreeBy<lilv_free>> path(lilv_node_get_path(uri, nullptr));
        return path ? path.get() : "";
    }

    static const LV2UI_Descriptor* find_code(const LilvUI& described) {
        const SharedLibrary library(path_of(lilv_ui_get_binary_uri(&described)));
        LV2UI_DescriptorFunction code_at = nullptr;
        if (!library.bind(code_at, "lv2ui_descriptor")) return nullptr;
        for (uint32_t index = 0; const LV2UI_Descriptor* code = code_at(index); ++index)
            if (text_of(lilv_ui_get_uri(&described)) == code->URI) return code;
        return nullptr;
    }

    static void write(LV2UI_Controller self, uint32_t port, uint32_t size, uint32_t protocol,
                      const void* value) {
        OwnEditor& editor = *static_cast<OwnEditor*>(self);
        const std::vector<PlugInPort>& ports = editor.instrument_.inside().ports;
        if (protocol != 0 || size != sizeof(float) || port >= ports.size() || !ports[port].is_input ||
            ports[port].kind != PlugInPort::kControl)
            return;
        editor.instrument_.edit(port, *static_cast<const float*>(value));
    }

    // The plug-in chooses the size of its window, and may change it.
    void fit() {
        const auto* x = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
        const auto number = xcb_window_t(reinterpret_cast<uintptr_t>(window_));
        const std::unique_ptr<xcb_get_geometry_reply_t, FreeBy<std::free>> size(
            xcb_get_geometry_reply(x->connection(), xcb_get_geometry(x->connection(), number), nullptr));
        if (!size) return;
        QWidget* widget = widget_of(*this);
        const double scale = widget->devicePixelRatioF();
        const QSize wanted(int(std::ceil(size->width / scale)), int(std::ceil(size->height / scale)));
        if (wanted == widget->minimumSize()) return;
        widget->setFixedSize(wanted);
        widget->window()->adjustSize();
    }

    void next_frame() {
        if (!widget_of(*this)->isVisible()) return;
        fit();
        show_values();
        const bool closed_from_inside = idle_ && idle_->idle(editor_);
        if (closed_from_inside) widget_of(*this)->window()->close();
    }

    void show_values() {
        if (!code_->port_event) return;
        const std::vector<PlugInPort>& ports = instrument_.inside().ports;
        for (uint32_t port = 0; port < ports.size(); ++port) {
            const float value = ports[port].shared;
            if (ports[port].kind != PlugInPort::kControl || value == shown_values_[port]) continue;
            shown_values_[port] = value;
            code_->port_event(editor_, port, sizeof value, 0, &value);
        }
    }

    Instrument& instrument_;
    QWindow& place_;  // the widget's
    LV2_Extension_Data_Feature data_access_{};
    const LV2UI_Descriptor* code_ = nullptr;
    LV2UI_Handle editor_ = nullptr;
    LV2UI_Widget window_ = nullptr;  // the number of its window
    const LV2UI_Idle_Interface* idle_ = nullptr;
    std::vector<float> shown_values_;  // by port
    Timer frames_{[this] { next_frame(); }};
};

}  // namespace

std::unique_ptr<View> own_editor(Instrument& instrument) {
    if (QGuiApplication::platformName() != "xcb") return nullptr;
    const std::unique_ptr<LilvUIs, FreeBy<lilv_uis_free>> all(
        lilv_plugin_get_uis(&instrument.inside().plug_in));
    LILV_FOREACH(uis, at, all.get()) {
        const LilvUI* described = lilv_uis_get(all.get(), at);
        if (!lilv_ui_is_a(described, PlugInWorld::the().uri(LV2_UI__X11UI).get())) continue;
        auto editor = std::make_unique<OwnEditor>(instrument, *new QWindow);
        if (editor->start(*described)) return editor;
    }
    return nullptr;
}

}  // namespace platform
