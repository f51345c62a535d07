#pragma once

#include <Fennick/Export.h>

#include <QGraphicsView>

namespace Fennick {

class QtCornerBox;
class QtRuleBar;

// Shows a drawing scene between two rulers. The wheel zooms. It also knows whether the drawing has been changed and
// which file it is kept in.
class FENNICK_API DrawView : public QGraphicsView
{
    Q_OBJECT

public:
    explicit DrawView(QGraphicsScene *scene);

    void zoomIn();
    void zoomOut();

    // Brings the rulers in line with what the view shows.
    void updateRuler();

    bool isModified() const { return m_modified; }
    void setModified(bool modified) { m_modified = modified; }

    QString currentFile() const { return m_curFile; }
    QString userFriendlyCurrentFile() const;
    void setCurrentFile(const QString &path);

signals:
    // The pointer is at that point of the scene.
    void positionChanged(int x, int y);

protected:
    void mouseMoveEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    void zoom(double factor);

    QtRuleBar *m_hruler;
    QtRuleBar *m_vruler;
    QtCornerBox *m_corner;
    bool m_modified = false;
    QString m_curFile;
};

} // namespace Fennick
