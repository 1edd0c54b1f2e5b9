/*
 * Defines how settings are stored by name, with one implementation on the registry and one that
 * forwards to a chosen target. The typed templates Set and Get reduce numbers to an address and a
 * size and hand them to the virtual SetFixed, GetFixed and TryGetFixed, so an implementation deals
 * with raw bytes only. Texts and binary data have virtual methods of their own. Company, product
 * and section are kept in the base, and the registry implementation builds its key from them for
 * each operation.
 */
#pragma once
#include "misc/src/qxException.h"

#include <list>
#include <memory>

namespace misc {

// The kind selects the opening words of the message; the details are also kept apart, without
// those words, for callers that build their own.
class qxParamStorageException : public qxRaisable<qxParamStorageException> {
public:
    enum Kind : std::uint32_t { Open, Read, Write, Delete };
    qxParamStorageException(std::uint32_t kind, const qxstring& details);
    const std::uint32_t& GetKind() const { return mKind; }
    const qxstring& GetDetails() const { return mDetails; }

private:
    std::uint32_t mKind;
    qxstring mDetails;
};

// Admits integers, floating-point types, bool and character types. Pointers, enumerations and
// classes are kept out, so an address can't be stored by mistake.
template<class T>
concept qxFixedParameter = std::is_arithmetic_v<T>;

// Small settings with a name, in a section of a product of a company. A number is kept as its bytes: it can
// be read as any kind of the same size.
class qxParamStorage {
public:
    struct Entry {
        qxstring name, text;
    };

    qxParamStorage(const qxstring& company, const qxstring& product, const qxstring& section)
        : mCompany(company), mProduct(product), mSection(section) {}
    // Virtual because qxWinRegOrCustomParamStorage deletes its storage through a pointer to this
    // base.
    virtual ~qxParamStorage() = default;

    // The setters are virtual so that a storage can prepare the new place, as the registry one
    // does by making the key.
    virtual void SetCompany(const qxstring& company) { mCompany = company; }
    const qxstring& GetCompany() const { return mCompany; }
    virtual void SetProduct(const qxstring& product) { mProduct = product; }
    const qxstring& GetProduct() const { return mProduct; }
    virtual void SetSection(const qxstring& section) { mSection = section; }
    const qxstring& GetSection() const { return mSection; }

    // The type of the argument fixes the stored size: where int has 4 bytes, Set(name, 1) writes
    // 4, and a later Get<double> of that name asks for 8 and fails in the registry storage. Name
    // the type when the argument is a literal.
    template<qxFixedParameter T> void Set(const qxstring& name, T value) {
        SetFixed(name, &value, sizeof(T));
    }
    template<qxFixedParameter T> T Get(const qxstring& name) { // throws when there is no such value
        // Left uninitialized, so an implementation of GetFixed must either fill all the bytes or
        // throw.
        T value;
        GetFixed(name, &value, sizeof(T));
        return value;
    }
    // T comes from the default: Get(name, 0) asks for an int and Get(name, 0.0) for a double. A
    // stored value of another size therefore yields the default in the registry storage, without
    // an error.
    template<qxFixedParameter T> T Get(const qxstring& name, T defaultValue) {
        T value;
        return TryGetFixed(name, &value, sizeof(T)) ? value : defaultValue;
    }

    virtual void SetFixed(const qxstring& name, const void* bytes, std::uint32_t size) = 0;
    virtual void GetFixed(const qxstring& name, void* bytes, std::uint32_t size) = 0;
    // The counterpart of GetFixed for an expected absence: it reports by its result, and true
    // promises that all the bytes were filled.
    virtual bool TryGetFixed(const qxstring& name, void* bytes, std::uint32_t size) = 0;
    virtual void SetText(const qxstring& name, const qxstring& text) = 0;
    virtual qxstring GetText(const qxstring& name) = 0;
    virtual qxstring GetText(const qxstring& name, const qxstring& defaultText) = 0;
    virtual std::list<Entry> GetSections() = 0;
    virtual std::list<Entry> GetParameters() = 0;
    virtual void DeleteSection(const qxstring& name) = 0;
    virtual void DeleteParameter(const qxstring& name) = 0;
    virtual std::vector<char> GetBinary(const qxstring& name) = 0;
    virtual void SetBinary(const qxstring& name, const void* bytes, std::uint32_t size) = 0;
    virtual bool UsesRegistry() const { return false; }

private:
    qxstring mCompany, mProduct, mSection;
};

// Keeps them in the user's registry. A section that is missing there is made at once.
class qxWinRegParamStorage : public qxParamStorage {
public:
    qxWinRegParamStorage(const qxstring& company, const qxstring& product, const qxstring& section);
    void SetCompany(const qxstring& company) override;
    void SetProduct(const qxstring& product) override;
    void SetSection(const qxstring& section) override;
    void SetFixed(const qxstring& name, const void* bytes, std::uint32_t size) override;
    void GetFixed(const qxstring& name, void* bytes, std::uint32_t size) override;
    bool TryGetFixed(const qxstring& name, void* bytes, std::uint32_t size) override;
    void SetText(const qxstring& name, const qxstring& text) override;
    qxstring GetText(const qxstring& name) override;
    qxstring GetText(const qxstring& name, const qxstring& defaultText) override;
    std::list<Entry> GetSections() override;
    std::list<Entry> GetParameters() override;
    void DeleteSection(const qxstring& name) override;
    void DeleteParameter(const qxstring& name) override; // the length of a text stays
    std::vector<char> GetBinary(const qxstring& name) override;
    void SetBinary(const qxstring& name, const void* bytes, std::uint32_t size) override;

private:
    // Put together anew on each call, so a changed name counts from the next operation on. The
    // names A, B and C give Software\A\B\C.
    qxstring GetKey() const {
        return u"Software\\" + GetCompany() + u"\\" + GetProduct() + u"\\" + GetSection();
    }
    void Write(const qxstring& name, const void* bytes, std::uint32_t size, const char16_t* errorPrefix,
               const qxstring& shownName);
};

// Hands everything on: to the host's storage when it has registered one, else to the registry. The target
// keeps the names that it was made with.
class qxWinRegOrCustomParamStorage : public qxParamStorage {
public:
    qxWinRegOrCustomParamStorage(const qxstring& company, const qxstring& product, const qxstring& section);
    static qxParamStorage* GetCustomStorage();
    static void
    SetCustomStorage(qxParamStorage* storageOrNull); // for those made afterwards; stays the host's

    // This and the following overrides pass arguments, results and exceptions through unchanged,
    // so sizes and errors follow the rules of the target.
    void SetFixed(const qxstring& name, const void* bytes, std::uint32_t size) override {
        mTarget->SetFixed(name, bytes, size);
    }
    void GetFixed(const qxstring& name, void* bytes, std::uint32_t size) override {
        mTarget->GetFixed(name, bytes, size);
    }
    bool TryGetFixed(const qxstring& name, void* bytes, std::uint32_t size) override {
        return mTarget->TryGetFixed(name, bytes, size);
    }
    void SetText(const qxstring& name, const qxstring& text) override { mTarget->SetText(name, text); }
    qxstring GetText(const qxstring& name) override { return mTarget->GetText(name); }
    qxstring GetText(const qxstring& name, const qxstring& defaultText) override {
        return mTarget->GetText(name, defaultText);
    }
    std::list<Entry> GetSections() override { return mTarget->GetSections(); }
    std::list<Entry> GetParameters() override { return mTarget->GetParameters(); }
    void DeleteSection(const qxstring& name) override { mTarget->DeleteSection(name); }
    void DeleteParameter(const qxstring& name) override { mTarget->DeleteParameter(name); }
    std::vector<char> GetBinary(const qxstring& name) override { return mTarget->GetBinary(name); }
    void SetBinary(const qxstring& name, const void* bytes, std::uint32_t size) override {
        mTarget->SetBinary(name, bytes, size);
    }
    // Tells whether this object made its own registry storage. With a custom storage it is false,
    // whatever that storage uses itself.
    bool UsesRegistry() const override { return mOwned != nullptr; }

private:
    // Null when a custom storage is in use. Otherwise mTarget points to this object, and the
    // unique_ptr keeps the class from being copied, so no copy can share that pointer.
    std::unique_ptr<qxParamStorage> mOwned;
    qxParamStorage* mTarget;
};

} // namespace misc
