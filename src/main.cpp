#include "platform/application.h"
#include "platform/main_window.h"

int main(int argc, char** argv) {
    platform::Application application(argc, argv);
    platform::MainWindow window;
    window.show();
    return application.run();
}
