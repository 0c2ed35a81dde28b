#include "platform/controls/tabs.h"

#include <QTabBar>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_spec.h"

namespace platform {

namespace {

QTabBar& bar_of(const Control& tabs) { return static_cast<QTabBar&>(widget_of(tabs)); }

}  // namespace

TabsControl::TabsControl(std::unique_ptr<Inside> inside) : Control(std::move(inside)) {
    QObject::connect(&bar_of(*this), &QTabBar::currentChanged, [this] { report(*this, Act::pressed); });
}

void TabsControl::set_titles(const std::vector<std::string>& titles) {
    QTabBar& bar = bar_of(*this);
    const QSignalBlocker quiet(bar);
    while (bar.count()) bar.removeTab(0);
    for (const std::string& title : titles) bar.addTab(QString::fromStdString(show_ampersands(title)));
}

int TabsControl::value() const { return bar_of(*this).currentIndex() + 1; }
int TabsControl::most() const { return bar_of(*this).count(); }

void TabsControl::set_value(int number) {
    const QSignalBlocker quiet(bar_of(*this));
    bar_of(*this).setCurrentIndex(number - 1);
}

std::unique_ptr<Control> make_tabs(const MakerOrder& order) {
    auto* bar = new QTabBar(&order.parent);
    bar->setExpanding(false);
    bar->setUsesScrollButtons(false);
    auto tabs = std::make_unique<TabsControl>(order.inside(ItemKind::tabs, bar));
    tabs->set_titles(entries_of(order.spec));
    return tabs;
}

}  // namespace platform
