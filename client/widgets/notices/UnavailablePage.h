#pragma once

#include <QWidget>

// Stands in for a page or dialog that does not exist yet, and says so.
class UnavailablePage : public QWidget
{
    Q_OBJECT

public:
    explicit UnavailablePage(QWidget *parent = nullptr);

    // For a page that the operator could not leave otherwise. The button emits signalClose.
    void addCloseButton();

signals:
    void signalClose();
};

// The same as the content of a modal frame.
class UnavailablePanel : public UnavailablePage
{
public:
    explicit UnavailablePanel(QWidget *parent = nullptr);
};

// The same as a window of its own.
class UnavailableWindow : public UnavailablePanel
{
public:
    explicit UnavailableWindow(QWidget *parent = nullptr);
};
