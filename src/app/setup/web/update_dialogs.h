#pragma once

#include <optional>
#include <string>

#include "app/dialogs/dialog_class.h"
#include "platform/download.h"

// Fetches an answer while it is shown. DoModal answers 0 when the person cancels it.
class UpdateQuery : public KCTamsorDialog {
public:
    explicit UpdateQuery(std::string address) : KCTamsorDialog(29804), address_(std::move(address)) {}

    std::optional<std::string> answer;  // nothing when that failed

private:
    bool OnInitDialog() override;

    const std::string address_;
    std::optional<platform::Download> download_;
};

// True: the installer from this host is wanted.
bool AskForUpdate(const std::string& host);
void ShowUpToDate();
void ShowUpdateError();
