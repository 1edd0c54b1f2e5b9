#pragma once
#include "misc/src/qxAutoPointer.h"
#include "misc/src/qxException.h"

#include <atomic>
#include <list>
#include <map>
#include <mutex>
#include <set>

// Progress of long operations. A host's handler hears how far the work is and may ask it to stop; the work
// reports through executants, one for each operation and those below it.
namespace interact {

struct qxProgressReport {
    std::int32_t objectType;
    std::uint64_t stepsCount, step;
    std::uint32_t operation;
    std::int32_t percent; // of this operation
};

class qxUpdateHandlerInterface {
public:
    virtual void ReportOperation(const qxProgressReport&, bool) = 0;
    virtual void ReportOverallPercent(double percent) = 0;
    virtual void Reserved() = 0; // never called
    virtual bool IsUserBreak() = 0;
    // These two, and the question above, may come from several threads while a report runs.
    virtual void OnObjectType(std::int32_t) {}
    virtual void OnCount(std::uint64_t) {}
    virtual ~qxUpdateHandlerInterface() = default;
};

class qxUpdateHandlerGeneric : public qxUpdateHandlerInterface {
public:
    void ReportOperation(const qxProgressReport&, bool) override {}
    void ReportOverallPercent(double) override {}
    void Reserved() override {}
    bool IsUserBreak() override { return false; }
};

// What executants pass upwards. An interval that ends at 0 marks plain progress without an operation.
struct qxProgressOperation {
    std::uint32_t operation = 0;
    std::int32_t objectType = 0;
    std::uint64_t stepsCount = 0;
    double start = 0, end = 0;
};
struct qxProgressValue {
    std::uint64_t step;
    double value, overall; // from 0 to 1
};

// Owns the handler and lets one report through at a time.
class qxUpdateHandlerOperationTree {
public:
    class qxUpdateHandlerOperationNode {
    public:
        using Ptr = misc::qxAutoPointer<qxUpdateHandlerOperationNode>;
        qxUpdateHandlerOperationNode(const qxstring& name, qxUpdateHandlerOperationTree& tree)
            : mName(name), mTree(tree) {}
        Ptr& AddChild(const qxstring& name);
        qxUpdateHandlerOperationTree& GetTree() const { return mTree; }
        const qxstring& GetName() const { return mName; }
        bool HasNoChildren() const;

    private:
        qxstring mName;
        qxUpdateHandlerOperationTree& mTree;
        std::list<Ptr> mChildren;
        mutable std::recursive_mutex mLock;
    };

    explicit qxUpdateHandlerOperationTree(misc::qxAutoPointer<qxUpdateHandlerInterface> handler);
    virtual ~qxUpdateHandlerOperationTree() = default;
    void BeginOperation(const qxstring& name);
    void EndOperation(); // the one begun last
    qxUpdateHandlerOperationNode::Ptr GetRootNode() const { return mRoot; }
    void Report(const qxProgressOperation&, const qxProgressValue&, bool flag);
    // Throws when the handler asks the work to stop, as reports do.
    void CheckUserBreak();
    void AnnounceObjectType(std::int32_t type) { mHandler->OnObjectType(type); }
    void NotifyCount(std::uint64_t count) { mHandler->OnCount(count); }

private:
    misc::qxAutoPointer<qxUpdateHandlerInterface> mHandler;
    qxUpdateHandlerOperationNode::Ptr mRoot;
    std::vector<qxUpdateHandlerOperationNode*> mStack;
    std::recursive_mutex mLock;
};

// The numbers under which operations with a name are reported.
class qxUpdateHandlerOperationRegistry {
public:
    struct Numbers {
        std::uint32_t objectType, operation;
    };
    void Register(const qxstring& name, Numbers); // throws when the name is taken
    bool Contains(const qxstring& name) const;
    Numbers Get(const qxstring& name) const; // of a registered name

private:
    std::map<qxstring, Numbers> mNumbers;
    mutable std::recursive_mutex mLock;
};

// One operation. Its progress runs from 0 to 1 and covers an interval of the parent's. Parent, tree and
// registry have to outlive it; several threads may use it.
class qxUpdateHandlerExecutant {
public:
    using Node = qxUpdateHandlerOperationTree::qxUpdateHandlerOperationNode;
    using Ptr = misc::qxAutoPointer<qxUpdateHandlerExecutant>;

    qxUpdateHandlerExecutant(const qxstring& name, qxUpdateHandlerOperationTree& tree,
                             qxUpdateHandlerExecutant* parent, const Node::Ptr& nodeOrNull,
                             qxUpdateHandlerOperationRegistry& registry, std::uint64_t stepsCount,
                             double start, double end);
    qxUpdateHandlerExecutant(const qxUpdateHandlerExecutant&);
    qxUpdateHandlerExecutant& operator=(const qxUpdateHandlerExecutant&) = delete;

    virtual void CheckUserBreak();
    virtual void AnnounceObjectType(std::int32_t type); // each type once
    virtual void NotifyCount(std::uint64_t count);
    virtual void Step();
    virtual void SetStep(std::uint64_t step);
    virtual void Update(const qxProgressOperation&, const qxProgressValue&, const qxstring& name);
    virtual void SetProgress(double progress); // less than a hundredth more is dropped
    virtual ~qxUpdateHandlerExecutant() = default;
    virtual Ptr CreateSubOperation(const qxstring& name, std::uint64_t stepsCount, double start, double end);

    const qxstring& GetName() const { return mName; }
    std::uint64_t GetStepsCount() const { return mStepsCount; }
    std::uint64_t GetStep() const { return mStep; }
    double GetStart() const { return mStart; }
    double GetEnd() const { return mEnd; }

private:
    qxUpdateHandlerExecutant(const qxUpdateHandlerExecutant&, const std::lock_guard<std::recursive_mutex>&);
    bool IsWorthwhile(double value);
    double Map(double value) const { return mStart + (mEnd - mStart) * value; }

    qxstring mName;
    qxUpdateHandlerOperationTree* mTree;
    std::set<std::int32_t> mAnnouncedTypes;
    qxUpdateHandlerExecutant* mParent;
    Node::Ptr mNode;
    std::uint64_t mStepsCount;
    double mStart, mEnd;
    std::atomic<std::uint64_t> mStep; // read without the lock
    qxUpdateHandlerOperationRegistry* mRegistry;
    double mLastValue = 0;
    mutable std::recursive_mutex mLock;
};

// Counts steps for a reporter, which may be missing.
struct qxUpdateHandlerTraverser {
    std::uint64_t step = 0, stepsCount = 0;
    qxUpdateHandlerExecutant::Ptr reporter;
};

class qxUpdateHandlerManager {
public:
    // Each thread has its own.
    struct UpdateHandlerStaticData {
        misc::qxAutoPointer<qxUpdateHandlerInterface> handler{new qxUpdateHandlerGeneric};
        misc::qxAutoPointer<qxUpdateHandlerOperationTree> tree{new qxUpdateHandlerOperationTree(handler)};
        qxUpdateHandlerOperationRegistry registry;
    };
    static UpdateHandlerStaticData& GetStaticData();
    static qxUpdateHandlerExecutant
    CreateRootExecutant(const qxstring& name); // for the calling thread's handler

    explicit qxUpdateHandlerManager(const misc::qxAutoPointer<qxUpdateHandlerOperationTree>& tree)
        : mTree(tree) {}
    qxUpdateHandlerExecutant::Ptr GetRootExecutant();
    qxUpdateHandlerOperationRegistry& GetRegistry() { return mRegistry; }

private:
    misc::qxAutoPointer<qxUpdateHandlerOperationTree> mTree;
    qxUpdateHandlerOperationRegistry mRegistry;
    qxUpdateHandlerExecutant::Ptr mRootExecutant;
};

// These do nothing without an executant.
qxUpdateHandlerExecutant::Ptr CreateSubOperation(const qxUpdateHandlerExecutant::Ptr&, const qxstring& name,
                                                 std::uint64_t stepsCount, double start, double end);
void SetProgress(const qxUpdateHandlerExecutant::Ptr&, double progress);

} // namespace interact
