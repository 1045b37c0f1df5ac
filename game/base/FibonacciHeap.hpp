/*
 * Keeps nodes in circular, doubly linked rings: one ring of roots, which minNode points into, and
 * a ring of children below a parent. Insert and cut just hook nodes into the root ring; the
 * tidying waits for RemoveMin, where consolidate joins roots of equal degree. PriorityQueue owns
 * its nodes and hands the heap their addresses, as the heap neither creates nor frees nodes. Where
 * putRight places a node, the direction of the walks and the strict comparisons together settle
 * the order of equal keys, so they are part of the result.
 */
#pragma once
// A heap and a queue that gives out the smallest first. Equal keys come out in the order that the heap's own
// links give them: generated maps depend on it, so no other heap can take its place.
#include <cmath>
#include <deque>
#include <stdexcept>
#include <vector>

namespace DataStructures {

template <class T, class TKey>
struct FibonacciHeapNode {
    T Data;
    TKey Key;
    // A new node is a ring of one; Insert into an empty heap relies on that.
    FibonacciHeapNode *Child = nullptr, *Left = this, *Right = this, *Parent = nullptr;
    // Set when a node below a parent loses a child. The next loss cuts the node itself out.
    bool Mark = false;
    int Degree = 0;

    FibonacciHeapNode(T data, TKey key) : Data(std::move(data)), Key(key) {}
    // A copy's Left and Right would still point at the original.
    FibonacciHeapNode(const FibonacciHeapNode&) = delete;
};

/// Links nodes that belong to the caller.
template <class T, class TKey>
class FibonacciHeap {
  public:
    using Node = FibonacciHeapNode<T, TKey>;

    /// `minKeyValue`: not greater than any key.
    explicit FibonacciHeap(TKey minKeyValue) : minKeyValue(minKeyValue) {}

    bool IsEmpty() const { return !minNode; }
    int Size() const { return nodesCount; }
    Node* Min() const { return minNode; }
    // Forgets the nodes without resetting their links.
    void Clear() {
        minNode = nullptr;
        nodesCount = 0;
    }
    // Takes a fresh node: links, Child and Degree left over from an earlier stay in a heap are not
    // reset here.
    void Insert(Node* node) {
        if (minNode) {
            putRight(node, minNode);
            if (node->Key < minNode->Key) minNode = node;
        } else {
            minNode = node;
        }
        ++nodesCount;
    }
    /// The node with the smallest key, or none.
    Node* RemoveMin() {
        Node* min = minNode;
        if (!min) return nullptr;
        Node* child = min->Child;
        // The children become roots. Degree ends the loop because their ring dissolves on the way,
        // and next is read before putRight overwrites child->Right.
        for (int i = min->Degree; i > 0; --i) {
            Node* next = child->Right;
            unlink(child);
            putRight(child, min);
            child->Parent = nullptr;
            child = next;
        }
        // min keeps its own Right, which then tells whether it was the last root and otherwise
        // where consolidate starts.
        unlink(min);
        if (min == min->Right) {
            minNode = nullptr;
        } else {
            minNode = min->Right;
            consolidate();
        }
        --nodesCount;
        return min;
    }
    // The node has to be in this heap. An equal key is allowed, a larger one throws.
    void DecreaseKey(Node* x, TKey key) {
        if (x->Key < key) throw std::invalid_argument("decreaseKey() got larger key value");
        x->Key = key;
        Node* parent = x->Parent;
        if (parent && x->Key < parent->Key) {
            cut(x, parent);
            cascadingCut(parent);
        }
        if (x->Key < minNode->Key) minNode = x;
    }
    void Delete(Node* x) {
        DecreaseKey(x, minKeyValue);
        // Others may have the smallest key too, its parent among them.
        if (Node* parent = x->Parent) {
            cut(x, parent);
            cascadingCut(parent);
        }
        // RemoveMin takes whatever minNode names, so this makes x go even when other keys are
        // equal to it.
        minNode = x;
        RemoveMin();
    }
    // Joins the two root rings without copying a node. The arguments share their nodes with the
    // result afterwards, so work has to go on with the result alone.
    static FibonacciHeap Union(const FibonacciHeap& h1, const FibonacciHeap& h2) {
        FibonacciHeap h(h2.minKeyValue < h1.minKeyValue ? h2.minKeyValue : h1.minKeyValue);
        h.minNode = h1.minNode ? h1.minNode : h2.minNode;
        if (h1.minNode && h2.minNode) {
            h1.minNode->Right->Left = h2.minNode->Left;
            h2.minNode->Left->Right = h1.minNode->Right;
            h1.minNode->Right = h2.minNode;
            h2.minNode->Left = h1.minNode;
            if (h2.minNode->Key < h1.minNode->Key) h.minNode = h2.minNode;
        }
        h.nodesCount = h1.nodesCount + h2.nodesCount;
        return h;
    }

  private:
    static constexpr double OneOverLogPhi = 2.0780869212350273;
    Node* minNode = nullptr;
    int nodesCount = 0;
    TKey minKeyValue;

    static void putRight(Node* node, Node* of) {
        node->Left = of;
        // Has to be read before of->Right is overwritten.
        node->Right = of->Right;
        of->Right = node;
        node->Right->Left = node;
    }
    /// Leaves the node's own neighbours as they are.
    static void unlink(Node* node) {
        node->Left->Right = node->Right;
        node->Right->Left = node->Left;
    }

    void consolidate() {
        // A slot for each degree to be expected: 10 nodes give floor(2.303 * 2.078) = 4, so 5
        // slots. nodesCount still includes the node just removed.
        std::vector<Node*> byDegree(size_t(std::floor(std::log(double(nodesCount)) * OneOverLogPhi)) + 1);
        int roots = 1;
        Node* x = minNode;
        // Counted beforehand, because link takes roots out of the ring during the walk below.
        for (Node* n = minNode->Right; n != minNode; n = n->Right) ++roots;
        for (; roots > 0; --roots) {
            Node* next = x->Right;
            size_t degree = size_t(x->Degree);
            // Works like carrying in an addition: two trees of degree 0 become one of degree 1,
            // which joins a waiting tree of degree 1 to make degree 2. No two roots of equal
            // degree remain.
            while (degree < byDegree.size() && byDegree[degree]) {
                Node* y = byDegree[degree];
                // With equal keys x stays the parent.
                if (y->Key < x->Key) std::swap(x, y);
                link(y, x);
                byDegree[degree++] = nullptr;
            }
            if (degree >= byDegree.size()) byDegree.resize(degree + 1);
            byDegree[degree] = x;
            x = next;
        }
        minNode = nullptr;
        for (Node* y : byDegree) {
            if (!y) continue;
            // Roots are hooked in again by rising degree, next to the smallest so far, which sets
            // the ring order for later calls.
            if (minNode) {
                unlink(y);
                putRight(y, minNode);
                if (y->Key < minNode->Key) minNode = y;
            } else {
                minNode = y;
            }
        }
    }
    void link(Node* child, Node* parent) {
        unlink(child);
        child->Parent = parent;
        if (parent->Child) {
            putRight(child, parent->Child);
        } else {
            parent->Child = child->Left = child->Right = child;
        }
        ++parent->Degree;
        child->Mark = false;
    }
    void cut(Node* x, Node* parent) {
        unlink(x);
        --parent->Degree;
        // Must come before putRight, which overwrites x->Right. An only child is its own
        // neighbour, hence the check of Degree after it.
        if (parent->Child == x) parent->Child = x->Right;
        if (parent->Degree == 0) parent->Child = nullptr;
        putRight(x, minNode);
        x->Parent = nullptr;
        x->Mark = false;
    }
    // Climbs as long as it meets marked nodes, and stops at a root or at the first unmarked node,
    // which it marks.
    void cascadingCut(Node* y) {
        while (Node* parent = y->Parent) {
            if (!y->Mark) {
                y->Mark = true;
                return;
            }
            cut(y, parent);
            y = parent;
        }
    }
};

template <class T, class TPriority>
class PriorityQueue {
    FibonacciHeap<T, TPriority> heap;
    // A deque, because emplace_back leaves the addresses of its elements valid, and the heap holds
    // those addresses. A popped node stays here until the queue goes.
    std::deque<FibonacciHeapNode<T, TPriority>> nodes;

  public:
    explicit PriorityQueue(TPriority minPriority) : heap(minPriority) {}
    void Insert(T item, TPriority priority) { heap.Insert(&nodes.emplace_back(std::move(item), priority)); }
    bool IsEmpty() const { return heap.IsEmpty(); }
    // Only of a queue that isn't empty.
    const T& Top() const { return heap.Min()->Data; }
    // The queue must not be empty, as RemoveMin then returns null.
    T Pop() { return std::move(heap.RemoveMin()->Data); }
};
}  // namespace DataStructures
