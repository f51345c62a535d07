#pragma once

#include <QWidget>

// The toolbar's pop-up for choosing the wall's layout, and for adding, editing and deleting custom layouts.
// The toolbar places it.
class WgtSplitCustomScreenMode : public QWidget
{
    Q_OBJECT

public:
    explicit WgtSplitCustomScreenMode(QWidget *toolbar);

    // Rebuilds the list and marks the current layout.
    void refreshSplitModes();

private:
    QLayout *makeEntry(int mode);
    void edit(int mode);
    void remove(int mode);
    QWidget *ownerWindow() const;

    QWidget *m_panel;
    QWidget *m_list = nullptr;
};
