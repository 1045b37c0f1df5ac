/*
 * Finds methods of components by name and calls them, either for a stored Action or for a whole
 * node. Methods are added to a map by name, and each can tell which components it fits.
 * Action::parse() reads the text and looks for the receiver at once. If there is none yet, the
 * target may stay empty, and call() looks again from the node that calls. send() instead calls
 * each component of one node that has the method.
 */
#include "engine/scene/Action.hpp"

#include "engine/scene/SceneNode.hpp"

static std::map<std::string, std::vector<ActionMethod>, std::less<>>& methods() {
    // Made on first use and never destroyed, so static initializers may add to it in whatever
    // order they run.
    static auto& all = *new std::map<std::string, std::vector<ActionMethod>, std::less<>>;
    return all;
}

void ActionMethod::add(ActionMethod method) { methods()[method.name].push_back(std::move(method)); }

const std::vector<ActionMethod>& ActionMethod::named(std::string_view name) {
    static const std::vector<ActionMethod> none;
    auto found = methods().find(name);
    return found == methods().end() ? none : found->second;
}

const ActionMethod* ActionMethod::find(const Component& component, std::string_view name) {
    for (const ActionMethod& m : named(name))
        if (m.fits(component)) return &m;
    return nullptr;
}

void Action::fields(rec::Fields& v) {
    v("target", target)("className", className)("method", method)("argument", argument);
}

/// Also for the name of a base class.
static bool isA(const Component& c, const Action& action) {
    // The component's own class counts even without methods. A base class is known only by a
    // method that is registered under its name and fits.
    if (c.componentClass().name == action.className) return true;
    for (const ActionMethod& m : ActionMethod::named(action.method))
        if (m.className == action.className && m.fits(c)) return true;
    return false;
}

static Component* onNode(const SceneNode& node, const Action& action) {
    for (const auto& c : node.components())
        if (isA(*c, action)) return c;
    return nullptr;
}
static Component* upwards(const SceneNode* node, const Action& action) {
    for (; node; node = node->parent())
        if (Component* c = onNode(*node, action)) return c;
    return nullptr;
}
static Component* below(const SceneNode& node, const Action& action) {
    if (Component* c = onNode(node, action)) return c;
    for (const auto& child : node.children())
        if (Component* c = below(*child, action)) return c;
    return nullptr;
}

Action Action::parse(const std::string& text, const Component& from) {
    // Both searches go back from the bracket, so the argument may hold dots and colons:
    // Gate:Door.Open(a.b) has the bracket at 14, the colon at 4 and the dot at 9, which gives
    // Gate, Door, Open and a.b.
    size_t open = text.find('('), colon = text.rfind(':', open), dot = text.rfind('.', open);
    size_t start = colon == text.npos ? 0 : colon + 1;
    if (dot == text.npos || dot < start || (open != text.npos && text.back() != ')'))
        throw std::runtime_error("a call is written as Class.Method or Class.Method(argument)");
    Action action;
    action.className = text.substr(start, dot - start);
    action.method = text.substr(dot + 1, open - dot - 1);
    if (open != text.npos) action.argument = text.substr(open + 1, text.size() - open - 2);

    const SceneNode* node = &from.node();
    if (colon != text.npos) {
        node = node->nearest(text.substr(0, colon));
        if (!node) throw std::runtime_error("there is no node \"" + text.substr(0, colon) + '"');
        action.target = onNode(*node, action);
    } else {
        const SceneNode* top = node;
        while (top->parent()) top = top->parent();
        // Nearest first: the own node, then its parents, and only then the whole tree from the
        // top.
        action.target = upwards(node, action);
        if (!action.target) action.target = below(*top, action);
    }
    const ActionMethod* method = nullptr;
    if (action.target) {
        method = ActionMethod::find(*action.target, action.method);
    } else if (colon == text.npos && !ActionMethod::named(action.method).empty()) {
        method =
            &ActionMethod::named(action.method).front();  // of something that this template will be part of
    }
    if (!method) throw std::runtime_error("nothing here has " + action.className + '.' + action.method);
    // Without a target the method may be that of another class with the same method name, so the
    // argument can't be judged yet.
    if (action.target && !method->takes(action.argument))
        throw std::runtime_error(action.className + '.' + action.method + " doesn't take \"" +
                                 action.argument + '"');
    return action;
}

void Action::call(const Component& from) const {
    if (!*this) return;
    // Unlike parse(), this looks only at the node and its parents, not below them.
    Component* receiver = target ? target.get() : upwards(&from.node(), *this);
    const ActionMethod* m = receiver ? ActionMethod::find(*receiver, method) : nullptr;
    if (!m)
        return log::error(str("\"", from.node().name, "\" calls ", className, '.', method,
                              ", but nobody is there to answer"));
    m->call(*receiver, argument);
}

bool Action::send(SceneNode& node, std::string_view method, const std::string& argument) {
    bool received = false;
    const auto& candidates = ActionMethod::named(method);
    if (candidates.empty()) return false;
    // By index, since a called method may add components and so move the list.
    for (size_t i = 0; i < node.components().size(); ++i) {
        Component& c = *node.components()[i];
        const ActionMethod* m = ActionMethod::find(c, method);
        if (!m) continue;
        received = true;
        m->call(c, argument);
    }
    return received;
}
