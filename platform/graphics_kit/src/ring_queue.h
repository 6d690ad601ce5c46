#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

namespace Diligent {

// A queue that keeps its memory: a steady frame allocates nothing.
template <class T>
class RingQueue {
 public:
  bool IsEmpty() const { return m_Count == 0; }
  T& Front() { return m_Items[m_First]; }
  T& Back() { return m_Items[(m_First + m_Count - 1) & (m_Items.size() - 1)]; }
  void Pop() {
    m_First = (m_First + 1) & (m_Items.size() - 1);
    --m_Count;
  }
  void Push(T item) {
    if (m_Count == m_Items.size()) Grow();
    ++m_Count;
    Back() = std::move(item);
  }
  void PushFront(T item) {
    if (m_Count == m_Items.size()) Grow();
    m_First = (m_First - 1) & (m_Items.size() - 1);
    ++m_Count;
    Front() = std::move(item);
  }

 private:
  void Grow() {
    std::vector<T> items(std::max<size_t>(m_Items.size() * 2, 16));
    for (size_t i = 0; i < m_Count; ++i) items[i] = std::move(m_Items[(m_First + i) & (m_Items.size() - 1)]);
    m_Items = std::move(items);
    m_First = 0;
  }
  std::vector<T> m_Items;  // as many as a power of two
  size_t m_First = 0;
  size_t m_Count = 0;
};

}  // namespace Diligent
