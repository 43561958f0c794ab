import { Outdated } from '@/app/request'

type Id = number | string

/** Which report to load. */
export interface ReportQuery {
  /** 0 for the latest period that has one. */
  week?: number
  /** Another team than the selected one. */
  other?: Id
  /** Ask the server even if the stored report is fresh. */
  force?: boolean
}

/** The state of a screen with a report. The screen adds its own records. */
export interface ShownReport {
  /** The period; 0 for none. */
  week: number
  /** Playoff round, 0 in the regular season. */
  playoffs: number
  /** The team that the report is about, unless it is the selected one. */
  other?: Id
  isLoading: boolean
  /** A report has been loaded; it may be empty. */
  isKnown: boolean
}

/** How a screen loads its report and shows it. */
export interface ReportSource<Report extends { arrived: number }> {
  shown: ShownReport
  /** Asks the server, or takes the stored copy. */
  findReport(query: ReportQuery): Promise<Report>
  /** Writes a report into `shown`, with its period. */
  showReport(report: Report, query: ReportQuery): void
  /** Empties the screen's records. */
  clear(): void
}

/** Loads the report of a screen. Only the reply to the latest query is shown. */
export function useLoadedReport<Report extends { arrived: number }>(source: ReportSource<Report>) {
  const { shown, findReport, showReport, clear } = source
  /** Grows with every query: an earlier one is outdated then. */
  let latest = 0
  let requestedAt = -Infinity
  let arrivedAt = 0

  async function load(query: ReportQuery): Promise<void> {
    const own = ++latest
    requestedAt = Date.now()
    shown.isLoading = true
    try {
      const report = await findReport(query)
      if (own !== latest) throw new Outdated()
      showReport(report, query)
      Object.assign(shown, { other: query.other, isKnown: true })
      arrivedAt = report.arrived
    } catch (reason) {
      throw own === latest ? reason : new Outdated()
    } finally {
      if (own === latest) shown.isLoading = false
    }
  }

  /** Empties the screen, and ignores the reply that may be on its way. */
  function drop(): void {
    latest++
    clear()
    Object.assign(shown, { isLoading: false, isKnown: false })
  }

  return {
    load,
    drop,
    /** Changes with every query. */
    version: () => latest,
    /** ms since the last query. */
    sinceRequest: () => Date.now() - requestedAt,
    /** When the report on the screen came from the server, on the device's clock. */
    arrivedAt: () => arrivedAt,
  }
}

export type LoadedReport = ReturnType<typeof useLoadedReport>
