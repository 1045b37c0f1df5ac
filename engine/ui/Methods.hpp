#pragma once
#include <string>
#include <tuple>

#include "engine/scene/SceneNode.hpp"

/// Methods that data files call by name, like a button's click. In a source file:
///
///     METHODS(AlertBox, OnClick, OnClickClose);
///
/// They take nothing or one number, enumeration name or text.
class Methods {
  public:
    struct Entry {
        const char* className;
        std::string_view name;
        /// False when the component is of another class.
        bool (*fits)(Component&);
        std::function<void(Component&, const std::string& argument)> call;
    };
    static void add(Entry entry);

    /// Calls "Class.Method", "Class.Method(7)" or "Class.Method(some text)" on the nearest component of that
    /// class: on the node itself, above it, then anywhere below the topmost node. Throws DataError when there
    /// is none.
    static void call(SceneNode& from, const std::string& binding);
};

template <class Class>
struct RegisteredMethods {
    template <class... M>
    RegisteredMethods(const char* className, const char* names, M... methods) {
        (add(className, names, methods), ...);
    }

  private:
    template <class Result, class Owner, class... Args>
    static void add(const char* className, const char*& names, Result (Owner::*method)(Args...)) {
        static_assert(sizeof...(Args) <= 1, "at most one argument");
        std::string_view rest = names;
        std::string_view name = rest.substr(0, rest.find(','));
        names += std::min(name.size() + 1, rest.size());
        while (*names == ' ') ++names;
        Methods::add({className, name, [](Component& c) { return dynamic_cast<Class*>(&c) != nullptr; },
                      [method](Component& c, const std::string& argument) {
                          Class& self = dynamic_cast<Class&>(c);
                          if constexpr (sizeof...(Args) == 0) {
                              (self.*method)();
                          } else {
                              std::tuple<std::decay_t<Args>...> value;
                              using First = std::tuple_element_t<0, decltype(value)>;
                              if (!argument.empty() &&
                                  !rec::readText(argument, &std::get<0>(value), rec::typeOf<First>()))
                                  throw std::invalid_argument(str("not an argument: ", argument));
                              (self.*method)(std::get<0>(value));
                          }
                      }});
    }
};

#define METHODS_PARENS ()
#define METHODS_EXPAND(...) METHODS_EXPAND1(METHODS_EXPAND1(METHODS_EXPAND1(__VA_ARGS__)))
#define METHODS_EXPAND1(...) METHODS_EXPAND2(METHODS_EXPAND2(METHODS_EXPAND2(__VA_ARGS__)))
#define METHODS_EXPAND2(...) METHODS_EXPAND3(METHODS_EXPAND3(METHODS_EXPAND3(__VA_ARGS__)))
#define METHODS_EXPAND3(...) __VA_ARGS__
#define METHODS_EACH(Class, first, ...) \
    , &Class::first __VA_OPT__(METHODS_AGAIN METHODS_PARENS(Class, __VA_ARGS__))
#define METHODS_AGAIN() METHODS_EACH
#define METHODS(Class, ...)                                \
    static const RegisteredMethods<Class> methods_##Class( \
        #Class, #__VA_ARGS__ METHODS_EXPAND(METHODS_EACH(Class, __VA_ARGS__)))
