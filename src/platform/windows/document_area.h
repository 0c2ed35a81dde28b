#pragma once

// For the platform room alone: where document windows live, and their frames.

#include <QWidget>

namespace platform {

class Window;

class DocumentArea : public QWidget {
public:
    explicit DocumentArea(QWidget* parent);

    void tile();
    void stack();

protected:
    void paintEvent(QPaintEvent*) override;
    void resizeEvent(QResizeEvent*) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
};

// Title, close button, edges to pull at.
class DocumentFrame : public QWidget {
public:
    DocumentFrame(Window& window, DocumentArea& area, QWidget& pane);

    void set_filling(bool filling);
    bool filling() const { return filling_; }
    void fit_to_area();

protected:
    void paintEvent(QPaintEvent*) override;
    void resizeEvent(QResizeEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent*) override;
    void changeEvent(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    enum class Part { none, title, close, fill, edge };

    Part part_at(QPoint place) const;
    Qt::Edges edges_at(QPoint place) const;
    QRect close_button() const;
    QRect fill_button() const;
    void pull(QPoint by);
    void show_part(QPoint place);

    Window& window_;
    QWidget& pane_;
    bool filling_ = false;
    QRect before_filling_;
    Part hovered_ = Part::none;
    Part pressed_ = Part::none;
    Qt::Edges pulled_;
    QPoint press_place_;  // on the screen
    QRect press_frame_;
};

}  // namespace platform
