#include "app/mixer/transport/stored_option.h"

#include <chrono>

#include "engine/store/current_document.h"

void transport::join_held_changes(const void* option, uint32_t before, int32_t name) {
    using namespace std::chrono_literals;
    static struct {
        const void* option;
        int32_t name;
        int16_t document;
        uint32_t step;
        std::chrono::steady_clock::time_point at;
    } last{};
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    const auto now = std::chrono::steady_clock::now();
    uint32_t step = GetCurrentOrvenaDocumentTransaction();
    if (before && before == last.step && option == last.option && name == last.name &&
        document == last.document && now - last.at < 1s) {
        MergeUndoTransactions(before, step, name);
        // Back at its first value, the option has left no step.
        step = GetCurrentOrvenaDocumentTransaction() == before ? before : 0;
    }
    last = {option, name, document, step, now};
}
