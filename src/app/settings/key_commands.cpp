#include "app/settings/key_commands.h"

#include <algorithm>
#include <cstring>
#include <map>

#include "platform/files/resources.h"
#include "platform/texts.h"

namespace {

constexpr int kCommandNames = 10250;

std::vector<KeyCommand> Read(std::string_view packed) {
    const auto next = [&packed] {
        int32_t number;
        std::memcpy(&number, packed.data(), sizeof number);
        packed.remove_prefix(sizeof number);
        return number;
    };
    std::vector<KeyCommand> commands;
    while (!packed.empty()) {
        KeyCommand row{next(), platform::text_id(kCommandNames, next()), next(), next()};
        for (int32_t keys = next(); keys > 0; --keys) {
            const int32_t key = next();
            row.keys.push_back(KCCommandShortcut::Of(key, next()));
            row.keys.back().command = row.command;
        }
        commands.push_back(std::move(row));
    }
    return commands;
}

}  // namespace

const std::vector<KeyCommand>& KeyCommandsOf(KCMD_MODE mode) {
    static std::map<KCMD_MODE, std::vector<KeyCommand>> all;
    if (!all.contains(mode)) all[mode] = Read(platform::resource("keymaps", mode));
    return all[mode];
}

int32_t GetTmxCommandFromMenuID(int32_t menu_code, KCMD_MODE mode) {
    const std::vector<KeyCommand>& commands = KeyCommandsOf(mode);
    const auto found = std::ranges::find(commands, menu_code, &KeyCommand::menu_code);
    return menu_code == 0 || found == commands.end() ? 0 : found->command;
}
