// Reference counting that every object of the kit shares: strong references keep an object, weak ones tell whether
// it is still there. Both may be taken and dropped on any thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <type_traits>
#include <utility>

namespace Diligent {

struct INTERFACE_ID {
  uint32_t Data1;
  uint16_t Data2;
  uint16_t Data3;
  uint8_t Data4[8];
  bool operator==(const INTERFACE_ID&) const = default;
};

class IObject {
 public:
  IObject(const IObject&) = delete;
  IObject& operator=(const IObject&) = delete;

  void AddRef() noexcept { m_Counts->Strong.fetch_add(1, std::memory_order_relaxed); }
  void Release() noexcept {
    if (m_Counts->Strong.fetch_sub(1, std::memory_order_acq_rel) == 1) m_Owner->OnUnreferenced();
  }

  // Whether the object has the interface of that id, so that it may be cast to it.
  virtual bool HasInterface(const INTERFACE_ID&) const noexcept { return false; }

 protected:
  IObject() = default;
  // Part of another object: a reference to either keeps both.
  struct PartOf {
    IObject& Owner;
  };
  explicit IObject(PartOf whole) : m_Owner(&whole.Owner), m_Counts(whole.Owner.m_Counts) {
    m_Counts->Weak.fetch_add(1, std::memory_order_relaxed);
  }
  virtual ~IObject() { Counts::Drop(m_Counts); }

  // The last strong reference is gone. Device objects put their destruction off until the GPU is done with them.
  virtual void OnUnreferenced() noexcept { delete this; }

 private:
  template <class T>
  friend class WeakPtr;

  struct Counts {
    std::atomic<uint32_t> Strong{0};
    std::atomic<uint32_t> Weak{1};  // all strong references together hold one
    bool TryAddRef() noexcept {
      uint32_t strong = Strong.load(std::memory_order_relaxed);
      while (strong != 0 && !Strong.compare_exchange_weak(strong, strong + 1, std::memory_order_acq_rel)) {
      }
      return strong != 0;
    }
    static void Drop(Counts* counts) noexcept {
      if (counts && counts->Weak.fetch_sub(1, std::memory_order_acq_rel) == 1) delete counts;
    }
  };
  IObject* const m_Owner{this};
  Counts* const m_Counts{new Counts};
};

// A strong reference.
template <class T>
class RefPtr {
 public:
  RefPtr() = default;
  RefPtr(std::nullptr_t) {}
  RefPtr(T* object) : m_Object(object) {
    if (m_Object) m_Object->AddRef();
  }
  RefPtr(const RefPtr& other) : RefPtr(other.m_Object) {}
  RefPtr(RefPtr&& other) noexcept : m_Object(std::exchange(other.m_Object, nullptr)) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> RefPtr(const RefPtr<U>& other) : RefPtr(other.Get()) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> RefPtr(RefPtr<U>&& other)
  noexcept : m_Object(other.Detach()) {}
  ~RefPtr() {
    if (m_Object) m_Object->Release();
  }
  RefPtr& operator=(RefPtr other) noexcept {
    std::swap(m_Object, other.m_Object);
    return *this;
  }

  static RefPtr Attach(T* object) {  // takes over a reference that was counted already
    RefPtr reference;
    reference.m_Object = object;
    return reference;
  }
  T* Detach() noexcept { return std::exchange(m_Object, nullptr); }

  T* Get() const { return m_Object; }
  T* operator->() const { return m_Object; }
  T& operator*() const { return *m_Object; }
  operator T*() const { return m_Object; }
  explicit operator bool() const { return m_Object != nullptr; }

 private:
  T* m_Object = nullptr;
};

// A reference that does not keep its object.
template <class T>
class WeakPtr {
 public:
  WeakPtr() = default;
  WeakPtr(T* object) : m_Object(object), m_Counts(object ? object->m_Counts : nullptr) {
    if (m_Counts) m_Counts->Weak.fetch_add(1, std::memory_order_relaxed);
  }
  WeakPtr(const RefPtr<T>& object) : WeakPtr(object.Get()) {}
  WeakPtr(const WeakPtr& other) : m_Object(other.m_Object), m_Counts(other.m_Counts) {
    if (m_Counts) m_Counts->Weak.fetch_add(1, std::memory_order_relaxed);
  }
  WeakPtr(WeakPtr&& other) noexcept
      : m_Object(std::exchange(other.m_Object, nullptr)), m_Counts(std::exchange(other.m_Counts, nullptr)) {}
  ~WeakPtr() { IObject::Counts::Drop(m_Counts); }
  WeakPtr& operator=(WeakPtr other) noexcept {
    std::swap(m_Object, other.m_Object);
    std::swap(m_Counts, other.m_Counts);
    return *this;
  }

  // Whether the object still has a strong reference.
  bool IsValid() const { return m_Counts && m_Counts->Strong.load(std::memory_order_acquire) != 0; }
  // A strong reference, or null when the last one is gone.
  RefPtr<T> Lock() const { return m_Counts && m_Counts->TryAddRef() ? RefPtr<T>::Attach(m_Object) : RefPtr<T>(); }

 private:
  T* m_Object = nullptr;
  IObject::Counts* m_Counts = nullptr;
};

// The object seen through another of its interfaces, or null when it has no such interface.
template <class T>
RefPtr<T> QueryInterface(IObject* object) {
  return object && object->HasInterface(T::Id) ? RefPtr<T>(static_cast<T*>(object)) : RefPtr<T>();
}

}  // namespace Diligent
