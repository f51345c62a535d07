#pragma once

#include <Fennick/ShadowWindow.h>

namespace Fennick {

// A window with a painted shadow, ready for use.
class FENNICK_API CustomWindow : public ShadowWindow<QWidget>
{
public:
    explicit CustomWindow(QWidget *parent = nullptr);
    ~CustomWindow() override;
};

} // namespace Fennick
