#include "plugins/bundles.h"

#include <cstdlib>
#include <stdexcept>

platform::FilePath build_bundle(const std::string& name, const std::string& source, const std::string& flags,
                                const platform::FilePath& resources) {
    // Code that was loaded once stays, and is known by its file.
    static int built = 0;
    const platform::FilePath bundle = platform::temporary_folder() / std::to_string(++built) / name;
    std::filesystem::create_directories(bundle);
    const std::string compile = "cc -std=c11 -Wall -Wextra -pedantic -Werror -shared -fPIC -Iinclude " +
                                flags + " -o " + (bundle / "plugin.so").string() + " tests/plugins/" + source;
    const std::string pack =
        "tools/pack-resources " + (bundle / "resources.block").string() + " " + resources.string();
    if (std::system(compile.c_str()) || std::system(pack.c_str()))
        throw std::runtime_error(name + " isn't built");
    return bundle;
}
