// What every object that a device makes has in common.
#pragma once

#include <typeinfo>

#include "device.h"

namespace Diligent {

template <class Interface>
class DeviceObject : public Interface, public RetiredObject {
 public:
  const char* GetName() const override { return m_Name.c_str(); }

 protected:
  DeviceObject(RenderDeviceVkImpl& device, const char* name) : m_Device(device), m_Name(name ? name : "") {
    m_Device.AddRef();
  }
  // Part of another object, with which it lives and dies.
  DeviceObject(RenderDeviceVkImpl& device, IObject& owner, const char* name)
      : Interface(IObject::PartOf{owner}), m_Device(device), m_Name(name ? name : "") {}

  // The object waits for the GPU without a reference to the device, which outlives what it keeps waiting.
  void OnUnreferenced() noexcept override {
    RenderDeviceVkImpl& device = m_Device;
    device.Retire(*this);
    device.Release();
  }
  void Destroy() noexcept override { delete this; }

  RenderDeviceVkImpl& m_Device;

 private:
  const std::string m_Name;
};

// The object as the class that it is, or null when it is another.
template <class Class>
Class* As(IObject* object) {
  return object && &typeid(*object) == &typeid(Class) ? static_cast<Class*>(object) : nullptr;
}

}  // namespace Diligent
