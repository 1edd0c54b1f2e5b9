/*
 * Declares the attributes of a move, a visitor for them and the comparison of two. Code that holds
 * an attribute by its base class hands it a visitor, and the template between base and kinds calls
 * the overload for the actual kind. The kinds themselves are plain holders of values. As
 * attributes are shared, a change through a setter shows in the other holders too.
 */
#pragma once
#include "geometry/core/qx3dGeometry.h"

#include <list>

// What a machine move may carry beside its positions. Holders share the attributes.
class qxExtendedMoveAttribute;
class qxKeepPartsAttribute;
class qxThreadAttribute;
class qxAdditionalInfoAttribute;
class qxArcAttribute;
class qxChuckJawsStateChangeAttribute;
class qxCustomerMoveAttribute;
class qxShortestPathRotationAttribute;

// The overloads are pure, so a new one has to be implemented in every concrete visitor, the
// comparer behind AreEqual among them.
class qxExtendedMoveAttributeVisitor {
public:
    virtual void Visit(const qxShortestPathRotationAttribute&) = 0;
    virtual void Visit(const qxCustomerMoveAttribute&) = 0;
    virtual void Visit(const qxChuckJawsStateChangeAttribute&) = 0;
    virtual void Visit(const qxArcAttribute&) = 0;
    virtual void Visit(const qxThreadAttribute&) = 0;
    virtual void Visit(const qxAdditionalInfoAttribute&) = 0;
    virtual void Visit(const qxKeepPartsAttribute&) = 0;
    // Overload resolution picks this for a kind without a Visit of its own: such a kind still
    // compiles, but arrives here as the base class.
    virtual void Visit(const qxExtendedMoveAttribute&) = 0;
    virtual ~qxExtendedMoveAttributeVisitor() = default;
};

class qxExtendedMoveAttribute {
public:
    virtual void AcceptVisitor(qxExtendedMoveAttributeVisitor&) const = 0;
    virtual ~qxExtendedMoveAttribute() = default;
};

// Derived has to be the very class that inherits from this template, otherwise the cast refers to
// an object of the wrong type. The cast is what lets the compiler choose the overload for the
// actual kind.
template<class Derived> class qxVisitedMoveAttribute : public qxExtendedMoveAttribute {
public:
    void AcceptVisitor(qxExtendedMoveAttributeVisitor& visitor) const override {
        visitor.Visit(static_cast<const Derived&>(*this));
    }
};

class qxKeepPartsAttribute : public qxVisitedMoveAttribute<qxKeepPartsAttribute> {
public:
    using Points = std::list<qxTPoint3d<float>>;
    using Lines = std::list<cadcam::qx3dLine<float>>;

    // The other constructors end here, with the missing list empty and a single point or line as a
    // list of one. An attribute made from one point therefore equals one made from a list with
    // that point, if name and flag agree.
    qxKeepPartsAttribute(const Points& points, const Lines& lines, const qxstring& name, bool flag)
        : mPoints(points), mLines(lines), mName(name), mFlag(flag) {}
    qxKeepPartsAttribute(const Points& points, const qxstring& name, bool flag)
        : qxKeepPartsAttribute(points, {}, name, flag) {}
    qxKeepPartsAttribute(const Lines& lines, const qxstring& name, bool flag)
        : qxKeepPartsAttribute({}, lines, name, flag) {}
    qxKeepPartsAttribute(const qxTPoint3d<float>& point, const qxstring& name, bool flag)
        : qxKeepPartsAttribute(Points(1, point), name, flag) {}
    qxKeepPartsAttribute(const cadcam::qx3dLine<float>& line, const qxstring& name, bool flag)
        : qxKeepPartsAttribute(Lines(1, line), name, flag) {}
    const Points& GetPoints() const { return mPoints; }
    const Lines& GetLines() const { return mLines; }
    const qxstring& GetName() const { return mName; }
    bool GetFlag() const { return mFlag; }
    void SetName(const qxstring& name) { mName = name; }
    void SetFlag(bool flag) { mFlag = flag; }
    bool operator==(const qxKeepPartsAttribute&) const;

private:
    Points mPoints;
    Lines mLines;
    qxstring mName;
    bool mFlag;
};

class qxThreadAttribute : public qxVisitedMoveAttribute<qxThreadAttribute> {
public:
    double GetFirstValue() const { return mFirst; }
    double GetSecondValue() const { return mSecond; }
    void SetFirstValue(double value) { mFirst = value; }
    void SetSecondValue(double value) { mSecond = value; }
    bool operator==(const qxThreadAttribute& other) const {
        // Exact, unlike the arc's comparison. The test for the same object makes an attribute
        // equal to itself even if a value is not a number.
        return this == &other || (mFirst == other.mFirst && mSecond == other.mSecond);
    }

private:
    double mFirst = 0, mSecond = 0;
};

// An info is a list of strings that stays together. One info of A and B counts as 1, an info of A
// and another of B count as 2, so these attributes differ. Order matters too.
class qxAdditionalInfoAttribute : public qxVisitedMoveAttribute<qxAdditionalInfoAttribute> {
public:
    using Info = std::list<qxstring>;
    const std::list<Info>& GetInfos() const { return mInfos; }
    std::uint64_t GetInfoCount() const { return mInfos.size(); }
    std::list<Info>::const_iterator begin() const { return mInfos.begin(); }
    std::list<Info>::const_iterator end() const { return mInfos.end(); }
    void AddInfo(const Info& info) { mInfos.push_back(info); }
    bool operator==(const qxAdditionalInfoAttribute& other) const { return mInfos == other.mInfos; }

private:
    std::list<Info> mInfos;
};

class qxArcAttribute : public qxVisitedMoveAttribute<qxArcAttribute> {
public:
    const qxTPoint3d<float>& GetFirstPoint() const { return mFirstPoint; }
    const qxTPoint3d<float>& GetSecondPoint() const { return mSecondPoint; }
    bool GetFirstFlag() const { return mFirstFlag; }
    float GetFirstValue() const { return mFirstValue; }
    bool GetSecondFlag() const { return mSecondFlag; }
    float GetSecondValue() const { return mSecondValue; }
    void SetFirstPoint(const qxTPoint3d<float>& point) { mFirstPoint = point; }
    void SetSecondPoint(const qxTPoint3d<float>& point) { mSecondPoint = point; }
    void SetFirstFlag(bool flag) { mFirstFlag = flag; }
    void SetFirstValue(float value) { mFirstValue = value; }
    void SetSecondFlag(bool flag) { mSecondFlag = flag; }
    void SetSecondValue(float value) { mSecondValue = value; }
    bool operator==(const qxArcAttribute&) const; // nearly, and whatever the second flags

private:
    qxTPoint3d<float> mFirstPoint{0, 0, 0}, mSecondPoint{0, 0, 0};
    bool mFirstFlag = false, mSecondFlag = false;
    float mFirstValue = 0, mSecondValue = 0;
};

class qxChuckJawsStateChangeAttribute : public qxVisitedMoveAttribute<qxChuckJawsStateChangeAttribute> {
public:
    // Leaves the first name empty and the number 0, while the other constructor leaves the list
    // empty. Equality looks at the list and at the first name, so an attribute with X in its list
    // differs from one with X as first name.
    qxChuckJawsStateChangeAttribute(const std::list<qxstring>& names, std::uint32_t state)
        : mState(state), mNames(names) {}
    qxChuckJawsStateChangeAttribute(const qxstring& firstName, std::uint32_t state, std::uint32_t number)
        : mState(state), mFirstName(firstName), mNumber(number) {}
    const std::list<qxstring>& GetNames() const { return mNames; }
    std::uint32_t GetState() const { return mState; }
    const qxstring& GetFirstName() const { return mFirstName; }
    std::uint32_t GetNumber() const { return mNumber; }
    const qxstring& GetSecondName() const { return mSecondName; }
    void SetSecondName(const qxstring& name) { mSecondName = name; }
    bool operator==(const qxChuckJawsStateChangeAttribute&) const; // whatever the numbers

private:
    std::uint32_t mState;
    qxstring mFirstName;
    std::uint32_t mNumber = 0;
    qxstring mSecondName;
    std::list<qxstring> mNames;
};

// Without data there is nothing to compare. Once it gets a member, it needs an operator==, and the
// special case in the comparer has to go.
class qxCustomerMoveAttribute : public qxVisitedMoveAttribute<qxCustomerMoveAttribute> {};

class qxShortestPathRotationAttribute : public qxVisitedMoveAttribute<qxShortestPathRotationAttribute> {
public:
    qxShortestPathRotationAttribute() = default;
    // Goes through AddNames, so the list is free of empty names from the start: A, an empty name
    // and B become A and B.
    explicit qxShortestPathRotationAttribute(const std::list<qxstring>& names) { AddNames(names); }
    const std::list<qxstring>& GetNames() const { return mNames; }
    void AddNames(const std::list<qxstring>& names); // without empty ones
    // Order and repetition count: A, B is not equal to B, A.
    bool operator==(const qxShortestPathRotationAttribute& other) const { return mNames == other.mNames; }

private:
    std::list<qxstring> mNames;
};

// Of any two kinds. Customer moves are all alike.
bool AreEqual(const qxExtendedMoveAttribute&, const qxExtendedMoveAttribute&);
