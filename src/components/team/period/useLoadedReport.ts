import { Outdated } from '@/app/request'

type Id = number | string

/** The report that a screen wants to load. */
export interface ReportQuery {
  /** The week or playoff round as a number from 1 to 21. 0 means the latest one with a report. */
  week?: number
  /** Id of the team, if it isn't the selected one. */
  other?: Id
  /** Asks the server even if the cached report is still fresh. */
  force?: boolean
}

/** The state that every screen with a report has. Each screen adds its own fields. */
export interface ShownReport {
  /** The week or playoff round as a number from 1 to 21; 0 if there is none. */
  week: number
  /** Playoff round, 0 in the regular season. */
  playoffs: number
  /** The team whose report this is, if it isn't the selected one. */
  other?: Id
  isLoading: boolean
  /** True once a report has loaded, even if it is empty. */
  isKnown: boolean
}

/** What a screen provides to load and show its report. */
export interface ReportSource<Report extends { arrived: number }> {
  shown: ShownReport
  /** Returns the cached report, or asks the server. */
  findReport(query: ReportQuery): Promise<Report>
  /** Copies a report into `shown`, with its period. */
  showReport(report: Report, query: ReportQuery): void
  /** Removes the report's data from `shown`. */
  clear(): void
}

/** Loads the report of a screen. If several requests are running, only the answer to the last one is shown. */
export function useLoadedReport<Report extends { arrived: number }>(source: ReportSource<Report>) {
  const { shown, findReport, showReport, clear } = source
  /** The number of the last request. Answers to earlier ones are ignored. */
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

  /** Removes the report from the screen. If a request is running, its answer will be ignored. */
  function drop(): void {
    latest++
    clear()
    Object.assign(shown, { isLoading: false, isKnown: false })
  }

  return {
    load,
    drop,
    /** Changes with every request, so it tells whether another report was asked for. */
    version: () => latest,
    /** ms since the last request. */
    sinceRequest: () => Date.now() - requestedAt,
    /** When the report on the screen arrived, in ms on the device's clock. */
    arrivedAt: () => arrivedAt,
  }
}

export type LoadedReport = ReturnType<typeof useLoadedReport>
