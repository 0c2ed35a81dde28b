#include "platform/windows/busy_cursor.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QThread>
#include <utility>

#include "platform/windows/cursors.h"

namespace {

QElapsedTimer working;
int patience = 3000;  // milliseconds
platform::BusyCursor* shown =
    nullptr;  // not destroyed at the end of the process: the toolkit is gone by then

}  // namespace

void SpinCursor() {
    if (!qApp || QThread::currentThread() != qApp->thread() || shown) return;
    if (!working.isValid()) working.start();
    if (working.elapsed() >= patience) shown = new platform::BusyCursor;
}

void RestSpinCursor(int milliseconds) {
    delete std::exchange(shown, nullptr);
    working.invalidate();
    patience = milliseconds;
}
