#include <QDialogButtonBox>
#include <QGridLayout>
#include <QPushButton>
#include <algorithm>
#include <set>

#include "platform/controls/control_inside.h"
#include "platform/controls/form_inside.h"
#include "platform/controls/form_spec.h"
#include "platform/windows/view_inside.h"

namespace platform {

namespace {

bool holds_others(const ItemSpec& spec) {
    return spec.kind == "rows" || spec.kind == "grid" || spec.kind == "group" || spec.kind == "pages";
}
bool names_next(const ItemSpec& spec) {
    return spec.kind == "label" || spec.kind == "check" || spec.kind == "radio";
}
bool holds_pages(const ItemSpec& spec) {
    return spec.kind == "pages" || std::ranges::any_of(spec.inside, holds_pages);
}
bool is_tall(const ItemSpec& spec) {
    return spec.says("lines", 1) > 1 || spec.kind == "list" || spec.kind == "table";
}
bool grows(const ItemSpec& spec) {
    if (spec.says("grow", spec.kind == "list" || spec.kind == "table" || spec.kind == "pages")) return true;
    return std::ranges::any_of(spec.inside, grows);
}

class Builder {
public:
    Builder(Form& form, int16_t after) : form_(form), after_(after) {}

    // Rows below each other. The first piece of a row stands in a column of its own, so that what follows it
    // begins at the same place in each row.
    QLayout* rows(const std::vector<ItemSpec>& rows, QWidget& parent) {
        auto* grid = new QGridLayout;
        grid->setColumnStretch(1, 1);
        bool grew = false;
        int at = 0;
        const Control* above = nullptr;  // a label on a row of its own names a tall item below it
        for (const ItemSpec& row : rows) {
            if (row.kind == "row" && row.inside.size() > 1 && names_next(row.inside[0]) &&
                std::ranges::none_of(row.inside, holds_others)) {
                Control* first = make(row.inside[0], parent);
                const bool tall = is_tall(row.inside[1]);
                grid->addWidget(&widget_of(*first), at, 0, tall ? Qt::AlignTop : Qt::Alignment());
                grid->addLayout(row_of({row.inside.begin() + 1, row.inside.end()}, parent, first), at, 1);
                above = nullptr;
            } else {
                const Control* item = add(*grid, row, parent, at, 0, 2, is_tall(row) ? above : nullptr);
                above = row.kind == "label" ? item : nullptr;
            }
            grid->setRowStretch(at++, grows(row));
            grew |= grows(row);
        }
        if (!grew) grid->setRowStretch(at, 1);
        return grid;
    }

private:
    QLayout* row_of(const std::vector<ItemSpec>& pieces, QWidget& parent, Control* before) {
        auto* line = new QHBoxLayout;
        bool fills = false;
        for (const ItemSpec& piece : pieces) {
            if (holds_others(piece)) {
                line->addLayout(held(piece, parent), 1);
                fills = true;
                before = nullptr;
                continue;
            }
            Control* item = make(piece, parent);
            if (before) name(*item, *before);
            before = item;
            QWidget& widget = widget_of(*item);
            const bool wide = widget.sizePolicy().horizontalPolicy() & QSizePolicy::ExpandFlag;
            const bool stretches = (wide && !piece.says("width", 0)) || piece.says("grow", 0);
            line->addWidget(&widget, stretches);
            fills |= stretches;
        }
        if (!fills) line->addStretch(1);
        return line;
    }

    QLayout* grid_of(const std::vector<ItemSpec>& rows, QWidget& parent) {
        auto* grid = new QGridLayout;
        int columns = 0;
        for (int at = 0; at < int(rows.size()); ++at) {
            const bool row = rows[at].kind == "row";
            const int pieces = row ? int(rows[at].inside.size()) : 1;
            Control* before = nullptr;
            for (int column = 0; column < pieces; ++column) {
                const ItemSpec& piece = row ? rows[at].inside[column] : rows[at];
                if (piece.kind == "label" && piece.text.empty() && !piece.number) continue;
                before = add(*grid, piece, parent, at, column, row ? 1 : -1, before);
            }
            grid->setRowStretch(at, grows(rows[at]));
            columns = std::max(columns, pieces);
        }
        grid->setColumnStretch(columns, 1);
        return grid;
    }

    QLayout* held(const ItemSpec& spec, QWidget& parent) {
        if (spec.kind == "rows") return rows(spec.inside, parent);
        if (spec.kind == "grid") return grid_of(spec.inside, parent);
        if (spec.kind == "pages") {
            form_.parts().items_before_pages = form_.parts().items.size();
            return form_.parts().pages = new QVBoxLayout;
        }
        auto* around = new QVBoxLayout;
        QWidget& box = widget_of(*make(spec, parent));
        box.setLayout(rows(spec.inside, box));
        around->addWidget(&box);
        return around;
    }

    // Puts a piece into a cell and answers its item, if it is a single one.
    Control* add(QGridLayout& grid, const ItemSpec& spec, QWidget& parent, int row, int column, int columns,
                 const Control* before) {
        if (spec.kind == "row") {
            grid.addLayout(row_of(spec.inside, parent, nullptr), row, column, 1, columns);
        } else if (spec.kind == "buttons") {
            grid.addWidget(buttons(spec, parent), row, column, 1, columns);
        } else if (holds_others(spec)) {
            grid.addLayout(held(spec, parent), row, column, 1, columns);
        } else {
            Control* item = make(spec, parent);
            if (before) name(*item, *before);
            const bool narrow = item->kind() == ItemKind::button;
            grid.addWidget(&widget_of(*item), row, column, 1, columns,
                           narrow ? Qt::AlignLeft : Qt::Alignment());
            return item;
        }
        return nullptr;
    }

    // The toolkit orders them as the desktop does.
    QWidget* buttons(const ItemSpec& spec, QWidget& parent) {
        auto* box = new QDialogButtonBox(&parent);
        for (const ItemSpec& piece : spec.inside) {
            auto* button = qobject_cast<QAbstractButton*>(&widget_of(*make(piece, parent)));
            if (button)
                box->addButton(button, piece.number == 1         ? QDialogButtonBox::AcceptRole
                                       : piece.number == 2       ? QDialogButtonBox::RejectRole
                                       : piece.says("beside", 0) ? QDialogButtonBox::ApplyRole
                                                                 : QDialogButtonBox::ResetRole);
        }
        if (!spec.says("help", 0)) return box;
        QPushButton* help = box->addButton(QDialogButtonBox::Help);
        help->setIcon({});  // some desktops give it one, and its neighbours have none
        help->setFocusPolicy(Qt::TabFocus);
        QObject::connect(help, &QPushButton::clicked, box, [ticket = form_.ticket()] {
            if (const Form* form = Form::find(ticket)) form->show_help();
        });
        return box;
    }

    Control* make(const ItemSpec& spec, QWidget& parent) {
        ItemSpec numbered = spec;
        if (spec.number) numbered.number = int16_t(spec.number + after_);
        form_.parts().items.push_back(make_control(form_, numbered, parent));
        Control* item = form_.parts().items.back().get();
        watch(form_, widget_of(*item));
        return item;
    }

    // Words before a field are its name, and their key leads to it.
    void name(Control& item, const Control& before) {
        QWidget& widget = widget_of(item);
        if (item.kind() == ItemKind::label || item.kind() == ItemKind::line) return;
        auto* label = qobject_cast<QLabel*>(&widget_of(before));
        if (label && (item.takes_focus() || item.kind() == ItemKind::drawn))
            (item.inside().label = label)->setBuddy(&widget);
        // A hidden item behind one of its kind takes turns with that.
        if (item.inside().spec.says("hidden", 0) && item.kind() == before.kind())
            item.inside().label = before.inside().label;
        // The toolkit takes the name of a field from its label, and that of a button from its words.
        const bool named =
            (label && item.kind() == ItemKind::edit) || qobject_cast<QAbstractButton*>(&widget);
        if (!named && widget.accessibleName().isEmpty())
            widget.setAccessibleName(QString::fromStdString(label ? before.text() : before.name()));
    }

    Form& form_;
    int16_t after_;
};

}  // namespace

void lay_out(Form& form, const FormSpec& spec, QWidget& holder, int16_t after) {
    Builder builder(form, after);
    const bool first = &holder == widget_of(form);
    std::vector<ItemSpec> rows = spec.rows;
    if (first && std::ranges::none_of(rows, holds_pages)) {
        ItemSpec pages;
        pages.kind = "pages";
        pages.more = {{"grow", "0"}};
        rows.insert(std::ranges::find(rows, "buttons", &ItemSpec::kind), pages);
    }
    QLayout* layout = builder.rows(rows, holder);
    if (!first) layout->setContentsMargins(0, 0, 0, 0);
    holder.setLayout(layout);
}

}  // namespace platform
