#include "app/setup/web/update_dialogs.h"

#include "app/dialogs/dialog.h"
#include "app/setup/web/version_check.h"

namespace {

// This edition keeps none of its values.
class UpdateSettings : public KCTamsorDialog {
public:
    UpdateSettings() : KCTamsorDialog(15052) {}

private:
    enum Item : int16_t { kByItself = 5, kWhenAsked, kBeforeDays, kDays, kAfterDays };
    static constexpr int32_t kNever = 2;

    bool OnInitDialog() override {
        SetDlgItemSignedLong(kDays, ReadUpdateCheckFrequency());
        CheckRadioButton(kByItself, kWhenAsked,
                         ReadPerformAutoUpdateCheck() == kNever ? kWhenAsked : kByItself);
        return UpdateDependencies(), true;
    }
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        const bool decides = notify == kItemHit && (item == kByItself || item == kWhenAsked);
        return decides ? UpdateDependencies(), 1 : 0;
    }
    void UpdateDependencies() {
        for (const int16_t item : {kBeforeDays, kDays, kAfterDays})
            EnableDlgItem(item, IsRadioButtonChecked(kByItself));
    }
};

// Tells how the check went, with a button for its settings.
class UpdateResult : public KCTamsorDialog {
public:
    UpdateResult(int16_t id, int16_t settings_button, std::string host = {})
        : KCTamsorDialog(id), settings_button_(settings_button), host_(std::move(host)) {}

private:
    bool OnInitDialog() override {
        constexpr int16_t kHost = 4;
        if (!host_.empty()) SetDlgItemText(kHost, host_);
        return true;
    }
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        if (item != settings_button_ || notify != kItemHit) return 0;
        UpdateSettings().DoModal(GetDialogWindow(dialog()));
        return 1;
    }

    const int16_t settings_button_;
    const std::string host_;
};

}  // namespace

bool UpdateQuery::OnInitDialog() {
    constexpr int16_t kProgress = 3;
    const auto ended = [this](std::optional<std::string> text) {
        answer = std::move(text);
        if (dialog()) TamsorEndDialog(dialog(), true);
    };
    const auto progress = [this](int percent) {
        if (dialog()) SetDlgControlValue(dialog(), kProgress, int16_t(percent));
    };
    download_.emplace(platform::Download::Task{address_}, ended, progress);
    return true;
}

bool AskForUpdate(const std::string& host) { return UpdateResult(15050, 5, host).DoModal() != 0; }
void ShowUpToDate() { UpdateResult(15051, 5).DoModal(); }
void ShowUpdateError() { UpdateResult(15053, 4).DoModal(); }
