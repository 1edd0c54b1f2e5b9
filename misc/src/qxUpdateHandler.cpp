/*
 * Carries progress from nested executants up to one handler. SetProgress starts with an
 * executant's own fraction, and Update maps it into the parent's interval, level by level, until
 * the root hands it to the tree, which calls the handler under its lock. A level whose name is
 * registered puts its own numbers into the report on the way. A wish to stop comes back as a
 * UserBreak exception.
 */
#include "misc/src/qxUpdateHandler.h"

#include "misc/src/qxUpdateHandlerStatistics.h"
#include "misc/src/qxmiscException.h"

namespace interact {

using Guard = std::lock_guard<std::recursive_mutex>;

auto qxUpdateHandlerOperationTree::qxUpdateHandlerOperationNode::AddChild(const qxstring& name) -> Ptr& {
    const Guard guard(mLock);
    // The returned reference stays valid when more children are added, because a list doesn't move
    // its elements.
    return mChildren.emplace_back(new qxUpdateHandlerOperationNode(name, mTree));
}

bool qxUpdateHandlerOperationTree::qxUpdateHandlerOperationNode::HasNoChildren() const {
    const Guard guard(mLock);
    return mChildren.empty();
}

// mStack holds bare pointers to nodes that mRoot keeps alive through its children. mRoot is
// declared before mStack and so is ready when the stack takes its pointer.
qxUpdateHandlerOperationTree::qxUpdateHandlerOperationTree(
    misc::qxAutoPointer<qxUpdateHandlerInterface> handler)
    : mHandler(handler), mRoot(new qxUpdateHandlerOperationNode(u"ROOT", *this)), mStack{mRoot.Get()} {}

void qxUpdateHandlerOperationTree::BeginOperation(const qxstring& name) {
    const Guard guard(mLock);
    // After beginning A and then B the stack is ROOT, A, B, and B is a child of A.
    mStack.push_back(mStack.back()->AddChild(name).Get());
}

void qxUpdateHandlerOperationTree::EndOperation() {
    const Guard guard(mLock);
    if (mStack.size() > 1) mStack.pop_back(); // the root stays
}

void qxUpdateHandlerOperationTree::Report(const qxProgressOperation& operation,
                                          const qxProgressValue& progress, bool flag) {
    const Guard guard(mLock);
    // Asked before reporting, so a handler that wants to stop gets no further report.
    CheckUserBreak();
    // Plain progress gives only the overall percent. For an operation the cast cuts off the
    // fraction: a value of 0.426 is reported as 42.
    if (operation.end != 0)
        mHandler->ReportOperation({operation.objectType, operation.stepsCount, progress.step,
                                   operation.operation, std::int32_t(progress.value * 100)},
                                  flag);
    mHandler->ReportOverallPercent(progress.overall * 100);
}

void qxUpdateHandlerOperationTree::CheckUserBreak() {
    if (mHandler->IsUserBreak()) throw qxmiscException(qxmiscException::UserBreak);
}

void qxUpdateHandlerOperationRegistry::Register(const qxstring& name, Numbers numbers) {
    const Guard guard(mLock);
    // emplace doesn't overwrite, so the first numbers stay when a second registration throws.
    if (!mNumbers.emplace(name, numbers).second)
        throw misc::qxException(0, u"Found duplicated operation in update handler tree");
}

bool qxUpdateHandlerOperationRegistry::Contains(const qxstring& name) const {
    const Guard guard(mLock);
    return mNumbers.contains(name);
}

auto qxUpdateHandlerOperationRegistry::Get(const qxstring& name) const -> Numbers {
    const Guard guard(mLock);
    // Throws std::out_of_range for an unknown name, so ask Contains first.
    return mNumbers.at(name);
}

// Steps count from 1: with 5 steps mStep starts at 1, and Step takes it no further than 5. Without
// steps it starts at 0 and Step leaves it there.
qxUpdateHandlerExecutant::qxUpdateHandlerExecutant(const qxstring& name, qxUpdateHandlerOperationTree& tree,
                                                   qxUpdateHandlerExecutant* parent,
                                                   const Node::Ptr& nodeOrNull,
                                                   qxUpdateHandlerOperationRegistry& registry,
                                                   std::uint64_t stepsCount, double start, double end)
    : mName(name), mTree(&tree), mParent(parent), mNode(nodeOrNull), mStepsCount(stepsCount), mStart(start),
      mEnd(end), mStep(stepsCount ? 1 : 0), mRegistry(&registry) {
    // Leaves room for rounding in computed bounds: an end of 1.0000005 passes, 1.00001 throws.
    constexpr double tolerance = 1e-6;
    const auto isWithin = [](double value) { return value >= -tolerance && value <= 1 + tolerance; };
    if (!(isWithin(start) && isWithin(end) && start <= end + tolerance))
        throw misc::qxException(0, u"Invalid values for start and end of progress interval!");
}

// The guard is a temporary that lives until the private constructor is done, so the other's lock
// is held while its members are copied. The copy has a lock of its own.
qxUpdateHandlerExecutant::qxUpdateHandlerExecutant(const qxUpdateHandlerExecutant& other)
    : qxUpdateHandlerExecutant(other, Guard(other.mLock)) {}
qxUpdateHandlerExecutant::qxUpdateHandlerExecutant(const qxUpdateHandlerExecutant& other, const Guard&)
    : mName(other.mName), mTree(other.mTree), mAnnouncedTypes(other.mAnnouncedTypes), mParent(other.mParent),
      mNode(other.mNode), mStepsCount(other.mStepsCount), mStart(other.mStart), mEnd(other.mEnd),
      mStep(other.GetStep()), mRegistry(other.mRegistry), mLastValue(other.mLastValue) {}

void qxUpdateHandlerExecutant::CheckUserBreak() {
    mTree->CheckUserBreak();
    if (qxUpdateHandlerStatistics::IsEnabled()) qxUpdateHandlerStatistics::Record(*this);
}

void qxUpdateHandlerExecutant::AnnounceObjectType(std::int32_t type) {
    const Guard guard(mLock);
    // Once for this executant; another one may announce the same type again.
    if (mAnnouncedTypes.insert(type).second) mTree->AnnounceObjectType(type);
}

void qxUpdateHandlerExecutant::NotifyCount(std::uint64_t count) {
    const Guard guard(mLock);
    mTree->NotifyCount(count);
}

void qxUpdateHandlerExecutant::Step() {
    const Guard guard(mLock);
    if (mStep < mStepsCount) ++mStep;
}

void qxUpdateHandlerExecutant::SetStep(std::uint64_t step) {
    const Guard guard(mLock);
    if (mStep <= mStepsCount) mStep = step;
}

bool qxUpdateHandlerExecutant::IsWorthwhile(double value) {
    constexpr double smallestStep = 0.01;
    // Compares with the last value let through, not the last one seen, so small steps add up: of
    // 0.004, 0.008 and 0.012 the third passes.
    if (value - mLastValue < smallestStep) return false;
    mLastValue = value;
    return true;
}

void qxUpdateHandlerExecutant::Update(const qxProgressOperation& operation, const qxProgressValue& progress,
                                      const qxstring& name) {
    // Held while the parent's Update runs, so locks are taken from the child up to the root and
    // then the tree. Taking a child's lock while holding its parent's could deadlock.
    const Guard guard(mLock);
    if (!mParent) {
        mTree->Report(operation, progress, false);
        if (qxUpdateHandlerStatistics::IsEnabled()) qxUpdateHandlerStatistics::Record(*this);
        return;
    }
    const bool isPlain = operation.end == 0;
    qxProgressValue mapped = progress;
    // For an interval from 0.2 to 0.6 a progress of 0.5 becomes 0.4; a parent from 0.5 to 1 then
    // makes it 0.7.
    mapped.overall = Map(progress.overall);
    if (!mRegistry->Contains(mName)) {
        // Plain progress is mapped as a whole. The value of an operation further down stays,
        // because its percent belongs to that operation.
        if (isPlain) {
            if (!IsWorthwhile(progress.value)) return;
            mapped.value = Map(progress.value);
        }
        return mParent->Update(operation, mapped, name);
    }
    // Registered operations show their own progress.
    mapped.step = mStep;
    // In a report from an operation further down, value is that one's own, so overall is taken:
    // the levels below have mapped it to this operation's range.
    mapped.value = isPlain ? progress.value : progress.overall;
    if (!IsWorthwhile(mapped.value)) return;
    const auto numbers = mRegistry->Get(mName);
    // A registered level further up replaces these numbers again with its own.
    mParent->Update({numbers.operation, std::int32_t(numbers.objectType), mStepsCount, mStart, mEnd}, mapped,
                    mName);
}

void qxUpdateHandlerExecutant::SetProgress(double progress) {
    constexpr double smallestStep = 0.01;
    const Guard guard(mLock);
    // Comes before small steps are dropped, so a wish to stop is noticed even when nothing is
    // reported.
    CheckUserBreak();
    if (progress - mLastValue < smallestStep && progress != 0) return;
    // The empty operation ends at 0, so the report starts as plain progress.
    Update({}, {mStep, progress, progress}, {});
}

auto qxUpdateHandlerExecutant::CreateSubOperation(const qxstring& name, std::uint64_t stepsCount,
                                                  double start, double end) -> Ptr {
    const Guard guard(mLock);
    // An executant without a node makes children without nodes.
    return Ptr(new qxUpdateHandlerExecutant(name, *mTree, this, mNode ? mNode->AddChild(name) : Node::Ptr(),
                                            *mRegistry, stepsCount, start, end));
}

auto qxUpdateHandlerManager::GetStaticData() -> UpdateHandlerStaticData& {
    thread_local UpdateHandlerStaticData data;
    return data;
}

qxUpdateHandlerExecutant qxUpdateHandlerManager::CreateRootExecutant(const qxstring& name) {
    UpdateHandlerStaticData& data = GetStaticData();
    // The result points into this thread's data and mustn't be used after the thread has ended.
    return {name + u"_ROOT_FAKE", *data.tree, nullptr, data.tree->GetRootNode(), data.registry, 0, 0, 1};
}

qxUpdateHandlerExecutant::Ptr qxUpdateHandlerManager::GetRootExecutant() {
    // Made at the first call and then shared. It points to this manager's registry, so the manager
    // has to outlive it. Nothing locks here: let the first call finish before other threads ask.
    if (!mRootExecutant)
        mRootExecutant = qxUpdateHandlerExecutant::Ptr(
            new qxUpdateHandlerExecutant(u"ROOT", *mTree, nullptr, mTree->GetRootNode(), mRegistry, 0, 0, 1));
    return mRootExecutant;
}

qxUpdateHandlerExecutant::Ptr CreateSubOperation(const qxUpdateHandlerExecutant::Ptr& executant,
                                                 const qxstring& name, std::uint64_t stepsCount, double start,
                                                 double end) {
    // A null executant comes back as null, so a whole chain of operations works without a
    // reporter.
    return executant ? executant->CreateSubOperation(name, stepsCount, start, end) : executant;
}

void SetProgress(const qxUpdateHandlerExecutant::Ptr& executant, double progress) {
    if (executant) executant->SetProgress(progress);
}

} // namespace interact
