#include "app/devices/host/instrument_editor.h"

#include <algorithm>
#include <cmath>

#include "platform/controls/form.h"
#include "platform/controls/popup.h"
#include "platform/instruments/own_editor.h"
#include "platform/texts.h"

using platform::Control;
using platform::Form;
using platform::InstrumentControl;

// A row for each control, and a popup above them when there are too many to be shown at once.
class InstrumentEditor::Controls {
public:
    Controls(platform::Instrument& instrument, Form& form) : instrument_(instrument), form_(form) {
        const int count = int(instrument.controls().size());
        auto& pages = static_cast<platform::PopupControl&>(*form.item(kPagesPopup));
        for (int first = 0; first < count; first += kRowsOfPage)
            pages.append({platform::fill_text(platform::text(10258, 28),
                                              {first + 1, std::min(first + kRowsOfPage, count)})});
        pages.set_visible(count > kRowsOfPage);
        form.on_act = [this](Control& item, platform::Act act) {
            if (act == platform::Act::pressed) follow(item);
        };
        show_page(0);
    }

    void show_values() { show_page(first_ / kRowsOfPage); }

private:
    static constexpr int kRowsOfPage = 16;
    static constexpr int16_t kPagesPopup = 1;
    // Of the dialogs that are a row each.
    static constexpr int16_t kLevelRow = 29501, kSwitchRow = 29502, kChoiceRow = 29503;
    enum RowItem { kName, kSetting, kValue, kRowItems };

    Control& item_of(int row, RowItem item) const {
        return *form_.item(int16_t(kPagesPopup + 1 + row * kRowItems + item));
    }
    const InstrumentControl& control_in(int row) const {
        return instrument_.controls()[size_t(first_ + row)];
    }

    void show_page(int page) {
        first_ = page * kRowsOfPage;
        form_.shorten(kPagesPopup);
        form_.item(kPagesPopup)->set_value(page + 1);
        const int rows = std::min(int(instrument_.controls().size()) - first_, kRowsOfPage);
        for (int row = 0; row < rows; ++row) add_row(row);
    }

    void add_row(int row) {
        const InstrumentControl& control = control_in(row);
        const int16_t kinds[] = {kLevelRow, kLevelRow, kSwitchRow, kChoiceRow};
        form_.append(kinds[control.kind]);
        item_of(row, kName).set_long_text(control.name);
        Control& setting = item_of(row, kSetting);
        if (control.kind == InstrumentControl::kWholeNumber)
            setting.set_range(int(control.least), int(control.most));
        if (control.kind == InstrumentControl::kChoice)
            for (const auto& [name, value] : control.choices)
                static_cast<platform::PopupControl&>(setting).append({name});
        setting.set_value(place_of(control, instrument_.value(control.port)));
        show_value(row);
    }

    void show_value(int row) {
        const InstrumentControl& control = control_in(row);
        const double value = instrument_.value(control.port);
        if (control.kind == InstrumentControl::kLevel || control.kind == InstrumentControl::kWholeNumber)
            item_of(row, kValue).set_text(platform::fill_text("%.4g", {value}));
    }

    void follow(Control& item) {
        if (item.number() == kPagesPopup) {
            show_page(item.value() - 1);
            return form_.fit_window();
        }
        const int row = (item.number() - kPagesPopup - 1) / kRowItems;
        const InstrumentControl& control = control_in(row);
        if (control.kind == InstrumentControl::kSwitch) item.set_value(!item.value());
        instrument_.edit(control.port, value_at(control, item.value()));
        show_value(row);
    }

    // ---- where a control's item stands for a value

    static constexpr int kSteps = 200;  // of a level

    static int place_of(const InstrumentControl& control, float value) {
        switch (control.kind) {
            case InstrumentControl::kSwitch:
                return value > 0;
            case InstrumentControl::kWholeNumber:
                return int(std::lround(value));
            case InstrumentControl::kChoice: {
                const auto nearest = std::ranges::min_element(
                    control.choices, {},
                    [value](const auto& choice) { return std::abs(choice.second - value); });
                return int(nearest - control.choices.begin()) + 1;
            }
            case InstrumentControl::kLevel:
                break;
        }
        const float part = control.logarithmic
                               ? std::log(value / control.least) / std::log(control.most / control.least)
                               : (value - control.least) / (control.most - control.least);
        return std::isfinite(part) ? int(std::lround(part * kSteps)) : 0;
    }

    static float value_at(const InstrumentControl& control, int place) {
        if (control.kind == InstrumentControl::kChoice)
            return control.choices[size_t(std::max(place, 1) - 1)].second;
        if (control.kind != InstrumentControl::kLevel) return float(place);
        const float part = float(place) / kSteps;
        return control.logarithmic ? control.least * std::pow(control.most / control.least, part)
                                   : std::lerp(control.least, control.most, part);
    }

    platform::Instrument& instrument_;
    Form& form_;
    int first_ = 0;  // control in sight
};

InstrumentEditor::InstrumentEditor(platform::Instrument& instrument, const std::string& title, Kind kind) {
    constexpr int16_t kControlsDialog = 29500;
    std::unique_ptr<platform::View> content = kind == kOwn ? platform::own_editor(instrument) : nullptr;
    Form* form = nullptr;
    if (!content) {
        std::unique_ptr<Form> read = Form::read(kControlsDialog);
        form = read.get();
        content = std::move(read);
    }
    window_ = std::make_unique<platform::Window>(platform::kFirstModeless, std::move(content));
    window_->set_title(title);
    window_->on_close = [] { return true; };
    if (!form) return;
    controls_ = std::make_unique<Controls>(instrument, *form);
    form->fit_window();
}

InstrumentEditor::~InstrumentEditor() = default;

// The instrument's own editor looks by itself.
void InstrumentEditor::ShowValues() {
    if (controls_) controls_->show_values();
}
