import { Outdated } from '@/app/request'

type Id = number | string

export interface Question {
  /** 0 for the latest that there is. */
  week?: number
  /** A team other than the one of the frame. */
  other?: Id
  force?: boolean
}

/** What a screen shows of a period: the records themselves come beside this. */
export interface ShownReport {
  /** 0 for none. */
  week: number
  /** Playoff round, 0 in the regular season. */
  playoffs: number
  /** The team that it is about, when it is another than that of the frame. */
  other?: Id
  isLoading: boolean
  /** An answer has come, if only that there is nothing. */
  isKnown: boolean
}

export interface ReportSource<Report extends { arrived: number }> {
  shown: ShownReport
  /** Asks the server, or takes the stored copy. */
  find(question: Question): Promise<Report>
  /** Writes an answer into what is shown, the period too. */
  show(report: Report, question: Question): void
  /** Takes the records off the screen. */
  clear(): void
}

/** The report on a screen, and the way in which it comes there: the newest question alone counts. */
export function useLoadedReport<Report extends { arrived: number }>(source: ReportSource<Report>) {
  const { shown, find, show, clear } = source
  /** Grows with every question: who has been overtaken meanwhile shows nothing. */
  let newest = 0
  let askedAt = -Infinity
  let arrivedAt = 0

  async function load(question: Question): Promise<void> {
    const own = ++newest
    askedAt = Date.now()
    shown.isLoading = true
    try {
      const report = await find(question)
      if (own !== newest) throw new Outdated()
      show(report, question)
      Object.assign(shown, { other: question.other, isKnown: true })
      arrivedAt = report.arrived
    } catch (reason) {
      throw own === newest ? reason : new Outdated()
    } finally {
      if (own === newest) shown.isLoading = false
    }
  }

  /** Nothing is shown until the next answer, and none under way counts. */
  function drop(): void {
    newest++
    clear()
    Object.assign(shown, { isLoading: false, isKnown: false })
  }

  return {
    load,
    drop,
    /** Names the question that was asked last: an answer to an earlier one is late. */
    version: () => newest,
    /** ms since the last question. */
    since: () => Date.now() - askedAt,
    /** When the server told what is shown, on the device's clock. */
    arrivedAt: () => arrivedAt,
  }
}

export type LoadedReport = ReturnType<typeof useLoadedReport>
