#pragma once

#include "engine/containers/list.h"

// A list of pointers that owns what they point to. It grows by AddItem, AddItems and InsertItems only.
template <class T>
class PTRLIST : public TMXLIST<T*> {
public:
    PTRLIST() = default;
    ~PTRLIST() override { SetSize(0, false); }
    PTRLIST(const PTRLIST&) = delete;
    PTRLIST& operator=(const PTRLIST&) = delete;

    // Deletes the objects from n on; never makes the list longer.
    bool SetSize(int32_t n, bool exact = false) override {
        static_assert(std::has_virtual_destructor_v<T>);
        if (n < 0) return false;
        if (n >= this->count()) return true;
        for (int32_t i = n; i < this->count(); ++i) delete std::exchange(this->storage()[i], nullptr);
        return this->ResizeArray(n, exact, true);
    }

    // Takes a slot out; its object is the caller's.
    T* RemoveItem(int32_t index) {
        T** slot = this->GetItemPtr(index);
        T* object = slot ? *slot : nullptr;
        this->DeleteItem(index);
        return object;
    }

    // Deletes n objects from index on; false at the first slot that has none.
    bool DeleteItems(int32_t index, int32_t n) {
        for (; n > 0; --n) {
            T* object = RemoveItem(index);
            if (!object) return false;
            delete object;
        }
        return true;
    }
};
