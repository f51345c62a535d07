#pragma once

#include "pages/web/AppStoreForm.h"
#include "pages/web/PagePolicy.h"
#include "restmgr/RequestGuard.h"

#include <QMap>
#include <QWidget>

#include <optional>

class MgrMiniBlink;
class QAbstractButton;

// The application centre: the organisation's web applications as tiles, and the page of the one that is open.
class WgtAppStore : public QWidget
{
    Q_OBJECT

public:
    explicit WgtAppStore(QWidget *parent = nullptr);

public slots:
    // Shows the catalogue in the organisation service's response. Waits for the icons in nested event loops.
    void setAppStoreData(const QString &strMsg);

    // Says that there was no response, in place of the catalogue.
    void showLoadFailure();

    // Passes a pushed alarm on to the open page.
    void onSuspectAlert(QMap<QString, QString> mpParams, int nType);

    void onGoBack();
    void onFullScreen();
    void onChangeToFullScreen(bool isFullScreen);

signals:
    void signalDownLoadFile(QString strUrl, QString fileName);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    void initConnect();
    void setItemsVisible(bool isVisible);
    void showItem(const AppStoreForm::Tile &tile, const QJsonObject &item);
    void downloadIcons(const QList<QAbstractButton *> &buttons);
    void openItem(const QAbstractButton *button);
    void showPage(AppStoreForm::Page page);
    void placeExitButton();

    AppStoreForm ui;
    MgrMiniBlink *const m_pMgrMiniBlink;
    QString m_strCurItemCode = "none";
    QString m_strClickTime = "none";
    const QStringList m_listWebView2Codes{"zzxxdp", "zndp", "jfgl"}; // these pages use web messages
    RequestSeries m_catalogues;
    RequestSeries m_openings;
    std::optional<TrustedPage> m_trustedItem;
};
