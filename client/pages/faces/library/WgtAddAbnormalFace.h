#pragma once

#include "pages/faces/library/PersonType.h"

#include <QHash>
#include <QVector>
#include <QWidget>

#include <optional>

class JxSuspectType;
class QComboBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QTextEdit;

// Lets the operator pick face photos and their person type, or name a new type. It checks the files but sends nothing.
// The content of a WgtModalBase.
class WgtAddAbnormalFace : public QWidget
{
    Q_OBJECT

public:
    explicit WgtAddAbnormalFace(QWidget *parent = nullptr);

    // Copies the types. `current` may be null.
    void setSuspectTypes(QVector<JxSuspectType *> types, JxSuspectType *current);

    // After an upload, so that confirming again neither sends a photo twice nor creates the type twice. `refusals` are
    // the service's reasons, by path. Returns true when no photo is left, not even a refused one.
    bool showResult(const QStringList &uploadedPaths, const QHash<QString, QString> &refusals);
    void setCreatedType(const PersonType &type);

    // While an upload runs, the form can only be closed.
    void setSending(bool isSending);

    void clear();

public slots:
    void on_pBtn_Upload_clicked();
    void on_pBtn_add_Confirm_clicked();
    void on_cbBox_PersonClassify_currentTextChanged(QString text);
    void slot_customTypeTextChanged(QString txt);

signals:
    void signalClose();
    void signaldidConfirmAddFaces(QStringList filePaths, PersonType type);

protected:
    void showEvent(QShowEvent *event) override;

private:
    struct Photo
    {
        QString path;
        QString error;        // empty if it may be uploaded
        QString refusal = {}; // the service's, which may accept it the next time
    };

    QLayout *createFields();
    QLayout *createButtons();

    static QString checkPhoto(const QString &path);
    void showPhotos(int listedCount = 3);
    QStringList acceptedPhotos() const;
    void updateConfirmButton();
    void confirm();
    bool isCustomEntryCurrent() const;

    // Shows a toast if the name cannot be used.
    std::optional<PersonType> customType();

    QPushButton *const m_upload;
    QTextEdit *const m_fileList;
    QLabel *const m_count;
    QComboBox *const m_typeBox;
    QLineEdit *const m_customName;
    QPushButton *const m_confirm;

    bool m_isSending = false;
    QVector<Photo> m_photos;
    QVector<PersonType> m_types; // the entries of m_typeBox; the last is the custom entry
    QVector<PersonType> m_createdTypes;
};
