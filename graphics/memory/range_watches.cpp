/*
 * Keeps each watch in the list of every bucket that its pages touch, so that a change looks only
 * through the watches near it. Add links the watch into those lists, and Fire walks the buckets of
 * a changed range, calls each watch that overlaps it and hands it to Remove.
 */
#include "graphics/memory/range_watches.h"

namespace rex::graphics {

RangeWatches::Watch* RangeWatches::Add(uint32_t first_page, uint32_t last_page, Callback callback, void* context,
                                       void* data, uint64_t argument) {
  Watch* watch = watches_.Take();
  *watch = {callback, context, data, argument, nullptr, first_page, last_page, nullptr};
  Node** link = &watch->first_node;
  for (uint32_t bucket = first_page >> pages_per_bucket_log2_; bucket <= last_page >> pages_per_bucket_log2_;
       ++bucket) {
    Node* node = *link = nodes_.Take();
    link = &node->next_in_watch;
    *node = {watch, nullptr, nullptr, buckets_[bucket], nullptr};
    if (node->next_in_bucket) node->next_in_bucket->previous_in_bucket = node;
    buckets_[bucket] = node;
  }
  return watch;
}

void RangeWatches::Remove(Watch* watch) {
  uint32_t bucket = watch->first_page >> pages_per_bucket_log2_;
  // Nodes follow the buckets in ascending order, so counting up from the first one finds the list
  // head to mend when a node has no predecessor.
  for (Node* node = watch->first_node; node; ++bucket) {
    (node->previous_in_bucket ? node->previous_in_bucket->next_in_bucket : buckets_[bucket]) = node->next_in_bucket;
    if (node->next_in_bucket) node->next_in_bucket->previous_in_bucket = node->previous_in_bucket;
    Node* next = node->next_in_watch;
    nodes_.Give(node);
    node = next;
  }
  watches_.Give(watch);
}

void RangeWatches::Fire(const GlobalLock& lock, uint32_t first_page, uint32_t last_page, bool invalidated_by_gpu) {
  for (uint32_t bucket = first_page >> pages_per_bucket_log2_; bucket <= last_page >> pages_per_bucket_log2_;
       ++bucket) {
    for (Node* node = buckets_[bucket]; node;) {
      Watch* watch = node->watch;
      // Moves on before Remove gives this node back. The next node is another watch's, since a
      // watch has one node per bucket.
      node = node->next_in_bucket;
      if (watch->first_page > last_page || watch->last_page < first_page) continue;
      watch->callback(lock, watch->context, watch->data, watch->argument, invalidated_by_gpu);
      Remove(watch);
    }
  }
}

}  // namespace rex::graphics
