#pragma once
// Shared by the sources of this folder only.
#include "engine/draw/Camera.hpp"
#include "engine/draw/Drawable.hpp"
#include "engine/draw/Light2D.hpp"

/// Everything that is active in the world and has to do with its picture, in the order of activation.
class Stage {
  public:
    template <class T>
    class List {
      public:
        void add(T* one) { all_.push_back(one); }
        /// Leaves a gap, so that this may happen while somebody goes through the list.
        void remove(T* one) {
            auto found = std::find(all_.rbegin(), all_.rend(), one);
            if (found != all_.rend()) *found = nullptr;
        }
        const std::vector<T*>& all() {
            all_.erase(std::remove(all_.begin(), all_.end(), nullptr), all_.end());
            return all_;
        }

      private:
        std::vector<T*> all_;
    };
    static inline List<Drawable> drawables;
    static inline List<Camera> cameras;
    static inline List<Light2D> lights;
    static inline List<LightBlocker> blockers;
    static inline List<Lighting> lightings;

    static void enter(SortingGroup& group);
    static void leave(SortingGroup& group);

    /// Everything the camera sees, from back to front.
    static void collect(View& view);
    /// Draws what a camera sees into its part of the window.
    static void draw(Camera& camera, Vec2 window);

  private:
    static SortingGroup* groupOf(Drawable& drawable);
    friend class View;
};
