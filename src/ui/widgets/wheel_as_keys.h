// For dialogs with a list above their fields: as long as this lives, a turn of the wheel leaves a field as Page Up or Page Down do.
#pragma once

class TWheelAsPageKeys {
public:
    TWheelAsPageKeys();
    ~TWheelAsPageKeys();
    TWheelAsPageKeys(const TWheelAsPageKeys&) = delete;
};
