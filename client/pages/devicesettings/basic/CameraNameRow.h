#pragma once

#include <QWidget>

class QLabel;
class QLineEdit;
class QPushButton;
class QStackedWidget;

// A camera's name with the button that edits and saves it. The page connects the button and supplies the texts.
class CameraNameRow : public QWidget
{
public:
    struct Texts
    {
        QString edit; // on the button
        QString save;
        QString nameIsEmpty;
    };

    CameraNameRow(Texts texts, const QString &allowedNames, QWidget *page);

    QPushButton *button() const { return m_button; }
    QLineEdit *editor() const { return m_editor; }

    void setName(const QString &name);
    bool isEditing() const;
    void setEditing(bool editing);
    void showEditor(); // without entering the edit mode

    // Asks the settings manager to rename the camera and leaves the edit mode, unless the name is blank.
    void saveName();

private:
    const Texts m_texts;
    QStackedWidget *const m_stack;
    QLabel *const m_label;
    QLineEdit *const m_editor;
    QPushButton *const m_button;
};
