#include "misc/src/qxmiscException.h"
#include "serialization/qxBICadcamTypes2.h"
#include "serialization/qxBOCadcamTypes.h"

#include <algorithm>
#include <set>

// Markers and reports, which stand behind the moves of a toolpath and have to find theirs again.
namespace cadcam {
namespace {

bool IsStored(const qxMoveGenericMarkerPtr& marker) {
    return marker->GetType() != qxMoveGenericMarker::ObjectType;
}

} // namespace

qxBOCadcamTypes::Stream& qxBOCadcamTypes::WriteMarkers(const qxToolPath& toolPath) {
    qxToolPath::MarkedMoves marked = toolPath.GetMarkers();
    // A closed contour may hold its first move again at its end.
    std::set<const qxCNCMove*> known;
    marked.remove_if([&](const auto& entry) { return !known.insert(&*entry.first).second; });

    mWriter.WriteSize(marked.size());
    for (const auto& [move, markers] : marked) {
        mWriter.WriteSize(std::uint64_t(std::count_if(markers.begin(), markers.end(), IsStored)));
        mWriter.Write(move->GetParameterization());
        for (const qxMoveGenericMarkerPtr& marker : markers) {
            if (!IsStored(marker)) continue;
            mWriter.WriteSize(marker->GetValue());
            mWriter.Write(marker->GetType());
        }
    }
    return mStream;
}

std::uint64_t qxBICadcamTypes2::ReadMarkerSize() {
    constexpr std::uint32_t sizeTooBig = 2157, markersOf64Bit = 2248, markersUnreadable = 2249;
    try {
        return mReader.ReadSize();
    } catch (const qxmiscException& error) {
        if (error.GetErrorCode() == sizeTooBig) throw qxcadcamException(markersOf64Bit);
        throw qxcadcamException(markersUnreadable, &error);
    } catch (const misc::qxException& error) {
        throw qxcadcamException(markersUnreadable, &error);
    } catch (...) {
        throw qxcadcamException(markersUnreadable);
    }
}

// The groups come in the order of their moves, so the search goes on from the move found last.
void qxBICadcamTypes2::ReadMarkers(qxToolPath& toolPath, qxToolPath::iterator move) {
    for (std::uint64_t groups = ReadMarkerSize(); groups > 0; --groups) {
        std::uint64_t markers = ReadMarkerSize();
        const auto parameterization = Read<double>();
        while (move != toolPath.end() && (*move)->GetParameterization() != parameterization) ++move;
        if (move == toolPath.end())
            throw misc::qxException(0, "Error in markers deserialization: marker not found!");
        for (; markers > 0; --markers) {
            const std::uint64_t value = ReadMarkerSize();
            const auto type = std::uint32_t(Read<std::int32_t>());
            if (type != qxMoveGenericMarker::ObjectType)
                toolPath.AttachMarker(move, misc::MakeAuto<qxMoveGenericMarker>(value, type));
        }
    }
}

qxBOCadcamTypes::Stream& qxBOCadcamTypes::WriteMoveReports(const qxToolPath& toolPath) {
    const qxMoveReportsToolPathMapper& mapper = toolPath.GetMoveReportsMapper();
    std::vector<std::pair<std::size_t, const qxMoveReports*>> reported;
    std::size_t index = 0;
    for (const qxCNCMovePtr& move : toolPath) {
        if (mapper.HasMoveReports(move)) reported.emplace_back(index, &mapper.GetMoveReports(move));
        ++index;
    }
    mWriter.Write(!reported.empty());
    if (reported.empty()) return mStream;
    mWriter.WriteSize(reported.size());
    for (const auto& [moveIndex, reports] : reported) {
        WriteIndex(moveIndex);
        *this << *reports;
    }
    return mStream;
}

void qxBICadcamTypes2::ReadMoveReports(qxToolPath& toolPath, qxToolPath::iterator move) {
    qxMoveReportsToolPathMapper& mapper = toolPath.GetMoveReportsMapper();
    mapper.RemoveAllMoveReports();
    if (!Read<bool>()) return;
    std::uint32_t reached = 0;
    for (std::uint64_t left = mReader.ReadSize(); left > 0; --left) {
        const auto index = Read<std::uint32_t>();
        for (; reached < index && move != toolPath.end(); ++reached) ++move;
        if (reached != index || move == toolPath.end()) {
            constexpr std::uint32_t indexOutOfBounds = 2052;
            throw qxcadcamException(indexOutOfBounds);
        }
        qxMoveReports reports;
        *this >> reports;
        mapper.SetMoveReports(move, reports);
    }
}

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxMoveReports& reports) {
    const auto write = [this](const auto& report, auto... fields) {
        mWriter.Write(bool(report));
        if (report) (mWriter.Write((*report.*fields)()), ...);
    };
    using Swarf = qxMoveSwarfReport;
    write(reports.GetSwarfReport(), &Swarf::GetFirstValue, &Swarf::GetSecondValue, &Swarf::GetThirdValue);
    using Geodesic = qxMoveGeodesicReport;
    write(reports.GetGeodesicReport(), &Geodesic::GetFirstValue, &Geodesic::GetSecondValue);
    write(reports.GetGrindingReport(), &qxMoveValueReport::GetValue);
    write(reports.GetExtrusionReport(), &qxMoveValueReport::GetValue);
    write(reports.GetEngagementReport(), &qxMoveValueReport::GetValue);
    using Drilling = qxMoveDrillingReport;
    write(reports.GetDrillingReport(), &Drilling::GetFlag1, &Drilling::GetFlag2, &Drilling::GetFlag3,
          &Drilling::GetFlag4);
    using Welding = qxMoveWeldingReport;
    write(reports.GetWeldingReport(), &Welding::GetCode, &Welding::GetFlag1, &Welding::GetFlag2,
          &Welding::GetFlag3, &Welding::GetFlag4, &Welding::GetFlag7, &Welding::GetFlag8, &Welding::GetFlag5,
          &Welding::GetFlag6);
    write(reports.GetAdaptiveRoughReport(), &qxMoveAdaptiveRoughReport::GetDirection);
    write(reports.GetLayerTimeReport(), &qxMoveLayerTimeReport::GetValue);
    return mStream;
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxMoveReports& reports) {
    const auto read = [&]<class Report>(void (qxMoveReports::*store)(const misc::qxAutoPointer<Report>&),
                                        auto readFields) {
        if (!Read<bool>()) return;
        const auto report = misc::MakeAuto<Report>();
        readFields(*report);
        (reports.*store)(report);
    };
    const auto readValue = [this](qxMoveValueReport& report) { report.SetValue(Read<double>()); };

    read(&qxMoveReports::SetSwarfReport, [this](qxMoveSwarfReport& report) {
        report.SetFirstValue(Read<double>());
        report.SetSecondValue(Read<double>());
        if (mVersion >= 2070) report.SetThirdValue(Read<double>());
    });
    read(&qxMoveReports::SetGeodesicReport, [this](qxMoveGeodesicReport& report) {
        report.SetFirstValue(Read<double>());
        if (mVersion >= 2045) report.SetSecondValue(Read<double>());
    });
    read(&qxMoveReports::SetGrindingReport, readValue);
    read(&qxMoveReports::SetExtrusionReport, [&](qxMoveExtrusionReport& report) {
        if (mVersion >= 2082) readValue(report);
    });
    read(&qxMoveReports::SetEngagementReport, readValue);
    if (mVersion >= 1097)
        read(&qxMoveReports::SetDrillingReport, [this](qxMoveDrillingReport& report) {
            const bool hasFlags = mVersion >= 2035;
            if (!hasFlags) {
                Read<double>();
                report.SetFlag4(true);
                return;
            }
            report.SetFlag1(Read<bool>());
            report.SetFlag2(Read<bool>());
            report.SetFlag3(Read<bool>());
            report.SetFlag4(Read<bool>());
        });
    if (mVersion >= 2020)
        read(&qxMoveReports::SetWeldingReport, [this](qxMoveWeldingReport& report) {
            report.SetCode(std::uint32_t(Read<std::int32_t>()));
            report.SetFlag1(Read<bool>());
            report.SetFlag2(Read<bool>());
            report.SetFlag3(Read<bool>());
            report.SetFlag4(Read<bool>());
            if (mVersion >= 2025) {
                report.SetFlag7(Read<bool>());
                report.SetFlag8(Read<bool>());
            }
            const int unusedValues = mVersion < 2027 ? 5 : 0;
            for (int i = 0; i < unusedValues; ++i) Read<double>();
            if (mVersion >= 2037) {
                report.SetFlag5(Read<bool>());
                report.SetFlag6(Read<bool>());
            }
        });
    if (mVersion >= 2049)
        read(&qxMoveReports::SetAdaptiveRoughReport, [this](qxMoveAdaptiveRoughReport& report) {
            report.SetDirection(std::uint32_t(Read<std::int32_t>()));
        });
    if (mVersion >= 2068)
        read(&qxMoveReports::SetLayerTimeReport,
             [this](qxMoveLayerTimeReport& report) { report.SetValue(Read<bool>()); });
    return mStream;
}

} // namespace cadcam
