#include "app/shell/life/open_requests.h"
#include "app/shell/life/run.h"
#include "platform/application.h"

int main(int argc, char** argv) {
    const platform::Application application(argc, argv);  // takes the toolkit's own arguments out
    std::vector<platform::FilePath> files;
    for (int i = 1; i < argc; ++i) {
        if (std::string_view(argv[i]) == kPrintRequest) {
            if (files.empty() || files.front() != kPrintRequest) files.insert(files.begin(), kPrintRequest);
            continue;
        }
        std::error_code error;
        const platform::FilePath file = std::filesystem::absolute(argv[i], error);
        if (!error) files.push_back(file);
    }
    return RunProgram(files);
}
