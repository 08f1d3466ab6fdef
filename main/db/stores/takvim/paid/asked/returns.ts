// For which returns the deadlines of some companies ask, and what tells that these were filed.
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { addMonths, monthRange } from '#shared/dates/months.ts';
import { granularityOf, monthsOfPeriod, quarterOf } from '#shared/sirket/periods/period-label.ts';
import type { Db } from '../../../../connection.ts';
import { correctedReturns } from '../../../beyanname/late-returns.ts';
import {
  type Deadline,
  instalmentOf,
  otherReturn,
  type ReturnName,
  returnNameOf,
  type withDeadlinesBeside,
} from '../../asked-deadlines.ts';
import { accrualsOf, type listSentCalendarReturns, notedQuarters } from '../../office.ts';
import type { TaxCalendarRow } from '../../tax-calendar.ts';
import { type FiledReturn, filedReturns, keyOf } from './filed-returns.ts';

/** What an office has recorded of a return that it has sent. */
export type OfficeWork = ReturnType<typeof listSentCalendarReturns>[number];

export interface Filing {
  /** None when only the office's work tells of it. */
  declarationId: string | null;
  filedAt: string | null;
  /** One return for three months. */
  isQuarterly: boolean;
  /** False for the months before its last one. */
  endsHere: boolean;
}

/** Reads them once for all the companies. */
export function readReturns(
  db: Db,
  companyIds: readonly string[],
  { calendar, rowIdsOf, firstOf, deadlines }: ReturnType<typeof withDeadlinesBeside>,
  ofPayers: readonly Deadline[],
  sent: readonly OfficeWork[],
) {
  const namesBy = (nameOf: (row: TaxCalendarRow) => ReturnName | null) => {
    const known = new Map<Deadline, ReturnName[]>();
    return (deadline: Deadline): readonly ReturnName[] => {
      const names =
        known.get(deadline) ??
        rowIdsOf(deadline.id).flatMap((rowId): ReturnName | [] => {
          const row = calendar.get(rowId);
          const name = row && nameOf(row);
          return name ? { ...name, ofLastYear: !deadline.ofShortYear } : [];
        });
      known.set(deadline, names);
      return names;
    };
  };
  /** The return that tells how much a deadline asks for: a second instalment has none of its own. */
  const billedBy = namesBy((row) => (instalmentOf(row) === 2 ? otherReturn(row) : returnNameOf(row)));
  const asked = [...deadlines, ...ofPayers].flatMap((deadline) => [deadline, firstOf(deadline) ?? []].flat());
  const works = new Map(
    sent.flatMap((work) => {
      const row = calendar.get(work.calendarId ?? '');
      const name = row && returnNameOf(row);
      return [work.calendarId, name && keyOf(name)].map((key) => [`${work.companyId} ${key}`, work] as const);
    }),
  );
  const accruals = new Map<string, ReturnType<typeof accrualsOf>>();
  let noted: ReturnType<typeof notedQuarters> | undefined;
  return {
    db,
    rowIdsOf,
    firstOf,
    namesOf: namesBy(returnNameOf),
    billedBy,
    filed: filedReturns(db, asked.flatMap(billedBy), companyIds),
    workFor: (companyId: string, key: string) => works.get(`${companyId} ${key}`),
    /** The slips that the office has written of a return, the oldest first. */
    writtenFor(work: OfficeWork) {
      const written = accruals.get(work.id) ?? accrualsOf(db, work);
      accruals.set(work.id, written);
      return written;
    },
    isByQuarter(companyId: string, kind: DeclarationKind, month: string): boolean | null {
      noted ??= notedQuarters(db, companyIds);
      return noted(companyId, kind, month);
    },
  };
}

/** A company's returns, and the office's work on them. */
export class CompanyReturns {
  readonly companyId: string;
  readonly all: ReturnType<typeof readReturns>;
  readonly #firstFiled = new Map<string, string | null>();

  constructor(companyId: string, all: ReturnType<typeof readReturns>) {
    this.companyId = companyId;
    this.all = all;
  }

  #filed(names: readonly ReturnName[]): FiledReturn | undefined {
    return names.map((name) => this.all.filed(this.companyId, name)).find(Boolean);
  }

  #work(deadline: Deadline, names: readonly ReturnName[]): OfficeWork | undefined {
    if (deadline.ofShortYear) return undefined;
    return [...this.all.rowIdsOf(deadline.id), ...names.map(keyOf)]
      .map((key) => this.all.workFor(this.companyId, key))
      .find(Boolean);
  }

  /** The office's work on a deadline. */
  workOf(deadline: Deadline): OfficeWork | undefined {
    return this.#work(deadline, this.all.namesOf(deadline));
  }

  /** That on the return that tells how much the deadline asks for. */
  billWorkOf(deadline: Deadline): OfficeWork | undefined {
    return this.#work(deadline, this.all.billedBy(deadline));
  }

  /** The return that tells how much a deadline asks for. */
  billOf(deadline: Deadline): FiledReturn | undefined {
    return this.#filed(this.all.billedBy(deadline));
  }

  filingOf(deadline: Deadline): Filing | null {
    const [declared, work] = [this.#filed(this.all.namesOf(deadline)), this.workOf(deadline)];
    if (!declared && !work) return null;
    return {
      declarationId: declared?.id ?? null,
      filedAt: declared?.filedAt ?? work?.sentOn ?? null,
      isQuarterly: declared?.isQuarterly ?? false,
      endsHere: declared?.endsHere ?? true,
    };
  }

  /** On the day of the first return: who paid by then didn't pay before it, though it was corrected later. */
  firstFilingOf(deadline: Deadline): Pick<Filing, 'filedAt'> | null {
    const filing = this.filingOf(deadline);
    const id = filing?.declarationId;
    if (!id) return filing;
    if (!this.#firstFiled.has(id))
      this.#firstFiled.set(id, correctedReturns(this.all.db, id).at(-1)?.filedAt ?? filing.filedAt);
    return { filedAt: this.#firstFiled.get(id) ?? null };
  }

  /** A second half has the slip of the first. */
  slipFilingOf(deadline: Deadline): Pick<Filing, 'filedAt'> | null {
    return this.firstFilingOf(deadline) ?? this.firstFilingOf(this.all.firstOf(deadline) ?? deadline);
  }

  isFiledBy(day: string, deadline: Deadline): boolean {
    const filing = this.slipFilingOf(deadline);
    return filing !== null && (filing.filedAt ?? deadline.dueDate) <= day;
  }

  /** A return that is dated on its last day or later was mostly typed in then: it may have been filed before. */
  mayBeFiledBy(day: string, deadline: Deadline): boolean {
    const filing = this.slipFilingOf(deadline);
    return (
      this.isFiledBy(day, deadline) || (filing !== null && (filing.filedAt ?? '9999') >= deadline.dueDate)
    );
  }

  isByQuarter(deadline: Deadline): boolean {
    const declared = this.#filed(this.all.namesOf(deadline));
    if (declared) return declared.isQuarterly;
    return this.all
      .namesOf(deadline)
      .some(
        ({ kind, periodLabel }) =>
          granularityOf(periodLabel) === 'ay' &&
          this.all.isByQuarter(this.companyId, kind, periodLabel) === true,
      );
  }

  /** The company files by the quarter, as the office has noted or its last return before tells, and this one with a later month. */
  comesWithQuarter(deadline: Deadline): boolean {
    if (this.filingOf(deadline)) return false;
    return this.all.namesOf(deadline).some(({ kind, periodLabel }) => {
      if (granularityOf(periodLabel) !== 'ay') return false;
      const quarter = monthsOfPeriod(quarterOf(periodLabel));
      if (quarter.at(-1) === periodLabel) return false;
      const filed = (month: string) => this.#filed([{ kind, periodLabel: month }]);
      const isByMonth = quarter
        .slice(0, -1)
        .some(
          (month) =>
            filed(month)?.isQuarterly === false ||
            this.all.workFor(this.companyId, keyOf({ kind, periodLabel: month })),
        );
      if (isByMonth) return false;
      const before = monthRange(addMonths(periodLabel, -12), addMonths(periodLabel, -1)).reverse();
      const noted = this.all.isByQuarter(this.companyId, kind, periodLabel);
      return noted ?? before.map(filed).find(Boolean)?.isQuarterly ?? false;
    });
  }
}
