#pragma once
// Methods of components that data files call by name: buttons, animations, messages from outside.
//
//     void AlertBox::OnClick(int answer);       // no parameter, or one number, text, enumeration value
//     CALLABLE(AlertBox, OnClick);                // in the source file
//
//     Button: {click: AlertBox.OnClick(1)}      // in a data file
#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/Component.hpp"

/// A bound call. In data files: "Class.Method", "Class.Method(argument)", or "Node/Path:Class.Method". The
/// nearest component of that class is meant: on the own node, on those above it, else anywhere in the
/// template. If the template has none, the call looks for it above the node when it happens.
struct Action {
    Ref<Component> target;  // none: looked for at the call
    std::string className, method, argument;

    explicit operator bool() const { return !method.empty(); }
    /// `from` is the component that holds the binding.
    void call(const Component& from) const;
    void fields(rec::Fields& v);
    /// Reads the written form, seen from a component of a template that is being built; throws with the
    /// reason.
    static Action parse(const std::string& text, const Component& from);

    /// Calls the method of that name on every component of the node that has it; false: none has.
    static bool send(SceneNode& node, std::string_view method, const std::string& argument = "");
};

/// One callable method.
struct ActionMethod {
    std::string className, name;
    bool (*fits)(const Component&);
    std::function<void(Component&, const std::string& argument)> call;
    bool (*takes)(const std::string& argument);  // does the text fit the parameter?

    static void add(ActionMethod method);
    /// That a component has, maybe from a base class.
    static const ActionMethod* find(const Component& component, std::string_view name);
    static const std::vector<ActionMethod>& named(std::string_view name);
};

template <class T>
struct ActionEntry {
    template <class C, class R>
    ActionEntry(const char* className, const char* name, R (C::*method)()) {
        ActionMethod::add({className, name, fits,
                           [method](Component& c, const std::string&) { (dynamic_cast<T&>(c).*method)(); },
                           [](const std::string& text) { return text.empty(); }});
    }
    template <class C, class R, class Parameter>
    ActionEntry(const char* className, const char* name, R (C::*method)(Parameter)) {
        using Value = std::remove_cvref_t<Parameter>;
        ActionMethod::add({className, name, fits,
                           [method](Component& c, const std::string& text) {
                               Value value{};
                               if (!text.empty()) rec::readText(text, &value, rec::typeOf<Value>());
                               (dynamic_cast<T&>(c).*method)(value);
                           },
                           [](const std::string& text) {
                               Value value{};
                               return text.empty() || rec::readText(text, &value, rec::typeOf<Value>());
                           }});
    }
    static bool fits(const Component& c) { return dynamic_cast<const T*>(&c); }
};

#define CALLABLE(Class, Method) \
    static const ActionEntry<Class> action_##Class##_##Method(#Class, #Method, &Class::Method)
