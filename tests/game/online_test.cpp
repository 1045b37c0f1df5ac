// Account server, sign-in and films, with everything beyond the program played by the test.
#include <gmock/gmock.h>

#include "engine/net/Desktop.hpp"
#include "engine/net/Http.hpp"
#include "engine/ui/Button.hpp"
#include "game/app/EnvironmentService.hpp"
#include "game/base/PersistenceUtil.hpp"
#include "game/base/TimeService.hpp"
#include "game/online/AdmobPresenter.hpp"
#include "game/online/OAuthService.hpp"
#include "game/online/WduAuthPresenter.hpp"
#include "game/online/WduEventGiftPopup.hpp"
#include "game/online/WduLeafPopups.hpp"
#include "game/units/WdMaterialService.hpp"
#include "game/units/WdObject.hpp"
#include "game/units/WdObjectService.hpp"
#include "game/units/WdPlayerEntity.hpp"
#include "game/worldui/WduUIPresenter.hpp"
#include "tests/game/WorldTest.hpp"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// Lets a test play the server. Set answers before a flow starts and look into requests afterwards;
// the services and flows between the two are the game's own.
class OnlineTest : public WorldTest {
  protected:
    std::vector<HttpRequest> requests;
    std::vector<HttpResponse> answers;  // the last one stays
    AutoWired<OAuthService> oauth;
    AutoWired<AccountService> accounts;

    void SetUp() override {
        WorldTest::SetUp();
        Http::stand = [this](const HttpRequest& request, Http::Answer answer) {
            requests.push_back(request);
            // Without answers the reply is an empty HttpResponse, which counts as a server that
            // did not answer. The reply is copied before the erase, which destroys the element it
            // came from.
            const HttpResponse next = answers.empty() ? HttpResponse{} : answers.front();
            if (answers.size() > 1) answers.erase(answers.begin());
            answer(next);
        };
    }
    // These hooks are static and outlive a test, while the lambda in Http::stand holds this
    // fixture. They are emptied here so that the next test does not call into a fixture that is
    // gone.
    void TearDown() override {
        Http::stand = nullptr;
        AdmobPresenter::makeSdk = nullptr;
        WorldTest::TearDown();
    }
    // The line is an account's id, a blank and a token, as in "ann/1 token-a". Writing it again is
    // how a test changes who signs in.
    void signInFile(const std::string& line) { Files::write(Files::data + "/sign-in", line); }
    // Lets the game run until the routine has ended and hands out its result. Needed because a
    // routine only gets on while the test lets time pass.
    template <class T>
    T wait(Handle<T> handle) {
        EXPECT_TRUE(until([&] { return handle.done(); }));
        return handle.await_resume();
    }
    // Plays the user before a message: waits for the text, then taps the button. The half second
    // after the tap lets the flow go on, so callers may check its handle or the requests at once.
    // A failed ASSERT leaves only this helper, not the test that called it.
    void answer(const std::string& text, const std::string& button) {
        ASSERT_TRUE(until([&] { return shown(text); })) << text;
        seconds(0.5f);
        tap(button);
        seconds(0.5f);
    }
    bool isWaiting() const { return SceneNode::findActive("Waiting/Panel") != nullptr; }
};

TEST_F(OnlineTest, TheServerIsAskedAgainUntilItAnswers) {
    openTest();
    setAddresses();
    for (const char* text : {"DONE: Get", "busy", "DONE: Post"}) expectLog(text);
    oauth->api->SetHeader("idToken", "secret-token");
    oauth->api->SetHeader("oauthId", "me");
    // Setting a header again must replace its value. The names checked below hold idToken once,
    // still in front of oauthId.
    oauth->api->SetHeader("idToken", "newer-token");
    // The 500 brings up its own message with a Retry button, and the second request gets the 304,
    // which counts as success. Hence exactly two requests.
    answers = {{500, R"({"message":"busy","timestamp":0})"}, {304, ""}};
    Handle<ApiExchange> get = run(nullptr, oauth->api->Get("https://a.b/account/me", true));
    answer("busy", "Retry");
    EXPECT_TRUE(WWWExtensions::IsSuccess(wait(get)));
    ASSERT_EQ(requests.size(), 2);
    std::string names;
    for (const auto& [name, value] : requests[1].headers) names += name + " ";
    EXPECT_EQ(names, "Content-Type version idToken oauthId ");
    // Both values of idToken end in "-token", so this one search finds either of them in the log.
    for (const LogRecord& r : records) EXPECT_THAT(r.text, Not(HasSubstr("-token")));

    std::string page;
    // Catches the address instead of opening it. The lambda refers to the local page, so it is
    // taken out again once the button has been tapped.
    Desktop::openedAddress = [&](const std::string& address) { page = address; };
    answers = {{490, ""}};
    get = run(nullptr, oauth->api->Get("https://a.b/account/me", true));
    answer("Update the game", "UpdateButton");
    Desktop::openedAddress = nullptr;
    EXPECT_EQ(wait(get).response.status, 490);
    EXPECT_EQ(page, BeanContainer::GetBean<EnvironmentService>()->env->site);

    // A 401 is not tried again: after OK the caller still gets the status, and the game goes back
    // to its first scenes.
    answers = {{401, ""}};
    Handle<ApiExchange> post = run(nullptr, oauth->api->Post("https://a.b/x", "{}", true));
    answer("sign-in has run out", "OK");
    EXPECT_EQ(wait(post).response.status, 401);
    EXPECT_TRUE(until([] { return Scenes::active() == "Intro" || Scenes::active() == "Title"; }));
}

TEST_F(OnlineTest, OnlyHttpsIsSpoken) {
    openTest();
    expectLog("DONE: Get");
    // Starts as "?" so that a callback with an empty text can be told from one that was not
    // called.
    std::string told = "?";
    wait(run(nullptr, oauth->api->Get("http://a.b/", true, [&](std::string text) { told = text; })));
    EXPECT_EQ(told, "");
    // The address is turned down before it gets as far as Http::stand, so nothing was recorded.
    EXPECT_TRUE(requests.empty());
    EXPECT_THAT(logged("no answer: "), ElementsAre("only https is allowed"));
}

TEST_F(OnlineTest, AnAccountIsSavedLoadedAndDeleted) {
    openArea(WdAreaKey::village);
    seconds(1);
    const Ref<WduIAuthPresenter> flows = presenters().ui()->dashboard->_authPresenter;
    ASSERT_TRUE(flows);
    expectLog("no sign-in");
    Handle<> done;
    // With no sign-in file yet, both flows end with a message that names the path where the file
    // is expected.
    for (auto flow : {&WduIAuthPresenter::Backup, &WduIAuthPresenter::Import}) {
        done = run(nullptr, ((*flows).*flow)());
        answer(Files::data + "/sign-in", "OK");
        EXPECT_TRUE(done.done());
    }

    // Reads the player from the repository at each call, so that no reference is kept while a
    // loaded game takes the place of the old one.
    auto player = []() -> WdPlayerEntity& { return *AutoWired<WdPlayerRepository>()->Read(1); };
    // 70 leaves go into the save and 7 are set after it. Later the number tells which of the two
    // states the game is in.
    player().leaves = 70;
    signInFile("ann/1 token-a");
    answers = {{200, ""}};
    done = run(nullptr, flows->Backup());
    answer("Save this game on the server?", "Yes");
    ASSERT_EQ(requests.size(), 1);
    // The slash in the id must be escaped as %2F, or it would split the path in two.
    EXPECT_EQ(requests[0].url, URL::apiHost + "/account/save/ann%2F1");
    const std::string saved = requests[0].body;
    EXPECT_THAT(saved, Not(HasSubstr("token-a")));
    EXPECT_EQ(accounts->account->oauthId, "ann/1");
    player().leaves = 7;
    seconds(2);
    press(Key::Escape);
    seconds(1);

    signInFile("bob token-b");
    // Drops the sign-in held in memory, so that the next flow has to go by bob's line and not by
    // ann's.
    oauth->Clear();
    // The first turn tries to save, the second to delete. The game belongs to ann/1, so both stop
    // at the message and the count of requests stays at the one from the save.
    for (auto flow : {0, 1}) {
        Handle<> other = flow ? Handle<>() : run(nullptr, flows->Backup());
        Handle<bool> erase = flow ? run(nullptr, flows->Delete()) : Handle<bool>();
        answer("belongs to another account", "OK");
        EXPECT_EQ(requests.size(), 1) << "nothing is sent for somebody else's account";
        if (flow) EXPECT_FALSE(wait(erase));
    }

    // The token differs from the one used for saving, yet the account is accepted: it is the id
    // that decides whose game it is.
    signInFile("ann/1 token-c");
    expectLog("Start revoke Google");
    Handle<bool> erase = run(nullptr, flows->Delete());
    EXPECT_TRUE(wait(erase));
    EXPECT_EQ(requests.back().url, URL::apiHost + "/account/delete/ann%2F1");
    EXPECT_EQ(accounts->account->oauthId, "");

    for (const char* text : {"damaged", "DONE: Get"}) expectLog(text);
    // Three replies that hold no game: a text cut off in the middle, a valid "null", and no answer
    // at all. None of them may touch the account or the 7 leaves.
    const std::string half = saved.substr(0, saved.size() / 2);
    for (const HttpResponse& broken : {HttpResponse{200, half}, HttpResponse{200, "null"}, HttpResponse{}}) {
        answers = {broken};
        done = run(nullptr, flows->Import());
        answer("Load the game from the server?", "Yes");
        // Only the missing answer asks first whether to try again. Cancel then leads to the same
        // last message as the other two.
        if (!broken.answered()) answer("The server did not answer", "Cancel");
        answer("Nothing was loaded", "OK");
        EXPECT_TRUE(done.done());
        EXPECT_EQ(accounts->account->oauthId, "") << "nothing has changed";
        EXPECT_EQ(player().leaves, 7);
    }

    // The whole text that was sent when saving now comes back as the reply, which closes the
    // circle: 70 leaves and the owner ann/1 are there again.
    answers = {{200, saved}};
    done = run(nullptr, flows->Import());
    answer("Load the game from the server?", "Yes");
    EXPECT_TRUE(until([] { return Scenes::active() == "Title"; })) << "it starts anew";
    EXPECT_EQ(accounts->account->oauthId, "ann/1");
    EXPECT_EQ(player().leaves, 70);
}

TEST_F(OnlineTest, ASignInThatHasRunOutCostsNothingButANewOne) {
    openArea(WdAreaKey::village);
    seconds(1);
    const Ref<WduIAuthPresenter> flows = presenters().ui()->dashboard->_authPresenter;
    signInFile("ann token-a");
    // Makes ann the owner beforehand, so that the deletion gets past the check of the account and
    // reaches the server's 401.
    accounts->account->oauthId = "ann";
    accounts->account->oauthType = OAuthType::Google;
    AutoWired<WdPlayerRepository> players;
    players->Read(1)->leaves = 33;
    expectLog("DONE: Post");
    answers = {{401, ""}};
    run(nullptr, flows->Delete());
    answer("sign-in has run out", "OK");
    ASSERT_TRUE(until([] { return Scenes::active() == "Title"; }));
    // The server refused, so the game on this machine must be kept. Only the sign-in is dropped,
    // which makes the next flow ask for a new one.
    EXPECT_EQ(players->Read(1)->leaves, 33);
    EXPECT_FALSE(oauth->oauth);
}

// --- Films

namespace {
// A film whose course is set beforehand: good says whether it can still be shown, earned whether
// the reward is called, and error is what it returns at its end. These are independent, so a film
// may earn its reward and still end with an error.
struct TestFilm : AdsFilm {
    bool good = true, earned = true;
    std::string error;
    bool CanShow() const override { return good; }
    Routine<std::string> Show(std::function<void()> onRewarded) override {
        co_await realSeconds(0.2);
        if (earned) onRewarded();
        co_return error;
    }
};
// Hands out films from the front of its list and writes the calls that matter into steps, so that
// a test can compare their order as one string.
struct TestAds : AdsSdk {
    std::vector<Loaded> films;
    std::vector<std::string> consents;
    AdsConsentStatus status = AdsConsentStatus::Obtained;
    std::string steps;
    Routine<Consent> UpdateConsent(bool) override {
        std::string error;
        // Errors are taken from the back, one for each call. Once the list is empty the update
        // succeeds with the status set above.
        if (!consents.empty()) error = consents.back(), consents.pop_back();
        co_return Consent{status, error};
    }
    Routine<std::string> ShowConsentForm() override { return step("form "); }
    Routine<std::string> ShowPrivacyOptions() override { return step("options "); }
    // The name is taken by value so that it lives in the routine itself. A reference would point
    // to a temporary that is gone when the routine runs later.
    Routine<std::string> step(std::string name) {
        steps += name;
        co_return "";
    }
    void ResetConsent() override {}
    Routine<> Initialize() override {
        steps += "start ";
        co_return;
    }
    void SetTestDevices(const std::vector<std::string>&) override {}
    Routine<Loaded> Load(AdType, std::string) override {
        // With no films left a load gives a null film and this text, which is why several tests
        // expect "no more" in the log.
        Loaded next{nullptr, "no more"};
        if (!films.empty()) next = films.front(), films.erase(films.begin());
        co_return next;
    }
};
Ref<TestFilm> film(bool earned, bool good = true, std::string error = "") {
    auto film = make<TestFilm>();
    film->earned = earned;
    film->good = good;
    film->error = error;
    return film;
}
}  // namespace

TEST_F(OnlineTest, ConsentComesFirst) {
    openTest();
    expectLog("no more");
    // The strings are the calls to the SDK in their order. For Obtained, loading a film gives just
    // "start ", while asking for the options shows the form before the start.
    const struct {
        AdsConsentStatus status;
        const char *forFilm, *forOptions;
    } cases[] = {{AdsConsentStatus::NotRequired, "start ", "start options "},
                 {AdsConsentStatus::Obtained, "start ", "form start "},
                 {AdsConsentStatus::Required, "form start ", "form start "}};
    for (const auto& c : cases)
        for (bool options : {false, true}) {
            const auto sdk = make<TestAds>();
            sdk->status = c.status;
            AdmobPresenter::makeSdk = [sdk] { return sdk; };
            // A new presenter and SDK for each of the six cases, because a presenter remembers
            // that it has been started.
            const auto ads = make<AdmobPresenter>(AutoWired<EnvironmentService>()->env);
            wait(run(nullptr, options ? ads->ShowGDPROption() : ads->LoadReward(false)));
            EXPECT_EQ(sdk->steps, options ? c.forOptions : c.forFilm) << rec::enumName(c.status);
            // By now consent is settled and the SDK runs, so a second request must show the
            // options alone, without another form or start.
            sdk->steps = "";
            EXPECT_TRUE(wait(run(nullptr, ads->ShowGDPROption())));
            EXPECT_EQ(sdk->steps, "options ");
        }
}

TEST_F(OnlineTest, AdChoicesShowWhereThereAreSome) {
    for (const bool isPhone : {false, true}) {
        if (isPhone) AdmobPresenter::makeSdk = [] { return make<TestAds>(); };
        openArea(WdAreaKey::village);
        seconds(1);
        const AutoWired<AdsService> ads;
        if (isPhone) {
            setAddresses();
            // Puts the phone's presenter in place of those the service found, so that the settings
            // see a source of films with ad choices. The first turn keeps the desktop's.
            ads->allPresenters = {make<AdmobPresenter>(ads->envService->env)};
        }
        presenters().ui()->popups->OpenPopup(WduPopupType::Setting);
        seconds(0.6f);
        picture(isPhone ? "phone" : "desktop");
        EXPECT_EQ(shown("Ad choices"), isPhone);
        EXPECT_EQ(shown("Terms"), isPhone);
    }
}

TEST_F(OnlineTest, FilmsEarnRewards) {
    const auto sdk = make<TestAds>();
    AdmobPresenter::makeSdk = [sdk] { return sdk; };
    openTest();
    for (const char* text : {"ShowReward error:", "LoadReward: no more", "Consent: asleep",
                             "FailedToShow: torn", "show rewarded failed"})
        expectLog(text);
    const AutoWired<AdsService> ads;
    std::string steps;
    auto show = [&] {
        steps = "";
        return run(nullptr, ads->ShowReward([&] { steps += "play "; }, [&] { steps += "close "; }));
    };
    // For a film that fails with a message: the flow waits for OK before it returns false, so the
    // answer has to come before wait.
    auto fails = [&](const std::string& why) {
        Handle<bool> shown = show();
        answer(why, "OK");
        EXPECT_FALSE(wait(shown)) << why;
    };
    sdk->consents = {"asleep"};
    fails("asleep");
    // There is just one film. Loading the one after it fails, but that must not spoil the reward
    // of the one being shown; it comes to light at the next call, as "no more".
    sdk->films = {{film(true), ""}};
    EXPECT_TRUE(wait(show())) << "though the next film can't be loaded";
    EXPECT_EQ(steps, "play close ");
    fails("no more");
    // Four films for three calls. The first is closed without a reward, the second can't be shown
    // and is passed over for the third, and the fourth ends with "torn".
    sdk->films = {
        {film(false), ""}, {film(true, false), ""}, {film(true), ""}, {film(true, true, "torn"), ""}};
    EXPECT_FALSE(wait(show())) << "closed too early";
    EXPECT_TRUE(wait(show())) << "the next one was too old, the one after it not";
    fails("torn");
    sdk->films = {{film(true), ""}};
    // The second call comes while the first film is still playing. It is refused with its own
    // message, and the first must still return true.
    Handle<bool> first = show();
    fails("No ad played to its end");
    EXPECT_TRUE(wait(first));
}

TEST_F(OnlineTest, ADesktopHasAnIntermission) {
    openArea(WdAreaKey::village);
    expectLog("ShowReward error:");
    seconds(1);
    WduPopups& popups = *presenters().ui()->popups;
    const WdPlayerEntity& player = *world().player();
    popups.OpenPopup(WduPopupType::DeckAds);
    seconds(1);
    // Keyboard and pad have their own ways to skip. Each must be used up by the film, or the same
    // press would also close the popup beneath it.
    const std::function<void()> skips[] = {[&] { press(Key::Escape); }, [&] { press(PadButton::Menu); },
                                           [&] { press(PadButton::A); }};
    for (const auto& skip : skips) {
        tap("Watch");
        seconds(1);
        EXPECT_TRUE(shown("Skip"));
        skip();
        seconds(1);
        EXPECT_FALSE(shown("Skip"));
        EXPECT_TRUE(popups.IsOpened(WduPopupType::DeckAds)) << "only the film ends";
        EXPECT_EQ(player.groundLeaves, 0);
    }
    tap("Watch");
    // Both presses come right after Watch, before the second that the loop above waits. They must
    // not skip the film, which runs to its end and leaves 10 leaves on the ground.
    for (int i = 0; i < 2; ++i) press(PadButton::A);  // pressed once too often
    seconds(1);
    picture("curtain");
    EXPECT_TRUE(until([&] { return player.groundLeaves == 10; }));
}

// --- What films and parcels bring

TEST_F(OnlineTest, LeavesAreEarnedPickedUpAndSpent) {
    const auto sdk = make<TestAds>();
    AdmobPresenter::makeSdk = [sdk] { return sdk; };
    openArea(WdAreaKey::village);
    expectLog("ShowReward error:");
    expectLog("LoadReward: no more");
    seconds(1);
    WduPopups& popups = *presenters().ui()->popups;
    WdPlayerEntity& player = *world().player();
    const auto popup = popups.GetPopup<WduDeckAdsPopup>(WduPopupType::DeckAds);
    auto open = [&] {
        popups.OpenPopup(WduPopupType::DeckAds);
        seconds(1.5f);
    };
    // Takes the first item anew each time, because a leaf that was picked up is no longer in
    // items.
    auto pick = [&](int count) {
        for (int i = 0; i < count; ++i) {
            ASSERT_FALSE(popup->items.empty());
            tap(place((*popup->items.begin())->node()));
        }
    };
    // Get costs 150. 145 is too little, the film adds 10, and buying from 155 leaves 5, which is
    // again too little.
    player.leaves = 145;
    open();
    EXPECT_FALSE(popup->btnGet->interactable);
    sdk->films = {{film(true), ""}};
    tap("Watch");
    seconds(5.8f);
    picture("leaves");
    EXPECT_EQ(popup->items.size(), 10);
    EXPECT_FALSE(popup->btnAds->interactable);
    pick(5);
    press(Key::Escape);
    seconds(1);
    open();
    // Five were picked up and five stayed on the ground. They must still lie there after the popup
    // has been closed and opened again.
    EXPECT_EQ(popup->items.size(), 5);
    pick(5);
    EXPECT_EQ(std::pair(player.leaves, player.groundLeaves), std::pair(155, 0));
    seconds(0.5f);
    tap("Get");
    EXPECT_EQ(player.leaves, 5);
    EXPECT_EQ(AutoWired<WdMaterialService>()->GetAtChest(14)->amount, 1);
    EXPECT_FALSE(popup->btnGet->interactable);

    // Bought while others still fall: keys and pad find none beneath the reward.
    popups.HideAll();
    seconds(4);
    // Exactly the price, so Get can be tapped at once while the 20 leaves on the ground are still
    // falling in.
    player.leaves = 150;
    player.groundLeaves = 20;
    popups.OpenPopup(WduPopupType::DeckAds);
    seconds(0.5f);
    tap("Get");
    seconds(4);
    ASSERT_TRUE(popups.IsOpened(WduPopupType::Reward));
    // If the leaves below the reward could take the focus, this step would land on one of them.
    UiFocus::move(UiFocus::Direction::Left);
    EXPECT_EQ(UiFocus::get()->name, "Take");
}

TEST_F(OnlineTest, AChestGivesItsLeavesOnceWhateverHappensMeanwhile) {
    const auto sdk = make<TestAds>();
    AdmobPresenter::makeSdk = [sdk] { return sdk; };
    openArea(WdAreaKey::village);
    expectLog("ShowReward error:");
    expectLog("LoadReward: no more");
    const auto chest = make<WdObject>(
        AutoWired<WdObjectService>()->NewObject(WdAreaKey::village, 829, hero().pos() + WdVec(1, 0)));
    chest->Boot(world());
    world().area->AddObject(chest, true);
    frames(2);
    const WdPlayerEntity& player = *world().player();
    WduPopups& popups = *presenters().ui()->popups;
    const auto popup = popups.GetPopup<WduDeckChestAdsPopup>(WduPopupType::DeckChestAds);
    auto open = [&] {
        chest->OnTarget(hero());
        ASSERT_TRUE(until([&] { return popups.IsOpened(WduPopupType::DeckChestAds); }));
        seconds(1.5f);
    };
    open();
    sdk->films = {{film(true), ""}};
    tap("Watch");
    // Closes the popup right after the film was started. The film still ends, and its 20 leaves
    // must reach the player although no popup is there to show them.
    popups.HideAll();
    seconds(1);
    EXPECT_FALSE(popup->node().active());
    EXPECT_EQ(player.groundLeaves, 20);
    open();
    picture("chest");
    // The popup shows the 20 that were noted down, not another 20 on top. While they lie there, no
    // further film can be started.
    EXPECT_EQ(popup->items.size(), 20);
    EXPECT_FALSE(popup->btnAds->interactable);
}

TEST_F(OnlineTest, AParcelIsOpenedOnce) {
    openArea(WdAreaKey::village);
    setAddresses();
    seconds(1);
    std::string address;
    Desktop::openedAddress = [&](const std::string& opened) { address = opened; };
    const AutoWired<WdMaterialService> materials;
    materials->AddToChest(830, 1, false);
    WduPopups& popups = *presenters().ui()->popups;
    popups.OpenPopup(WduPopupType::EventGift);
    seconds(0.5f);
    picture("parcel");
    EXPECT_TRUE(shown("Open the link"));
    // One tap does three things: it opens the link, uses up the parcel 830 and brings the reward,
    // which lies over the gift popup.
    tap("Unwrap");
    seconds(4);
    Desktop::openedAddress = nullptr;
    EXPECT_THAT(address, HasSubstr("https://"));
    EXPECT_TRUE(popups.IsOpened(WduPopupType::Reward));
    EXPECT_FALSE(materials->GetAtChest(830));
    tap("Take");
    seconds(1);
    EXPECT_TRUE(popups.opened.empty());
    // The chest holds no parcel any more, so the popup may open but has nothing to unwrap.
    popups.OpenPopup(WduPopupType::EventGift);
    EXPECT_FALSE(popups.GetPopup<WduEventGiftPopup>(WduPopupType::EventGift)->playButton->interactable);
}
