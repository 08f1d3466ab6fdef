// What the incentive modules have registered for a file's year. Nothing is calculated anew here.

import type { ArgeHesapView } from '#shared/contracts/tesvik/arge/views.ts';
import type { FikriHaklarView } from '#shared/contracts/tesvik/girisim/intellectual-property.ts';
import type { GirisimlerView } from '#shared/contracts/tesvik/girisim/operations.ts';
import type { Steps } from '#shared/data/steps.ts';
import { D, type DecimalInput, toMoney } from '#shared/money/decimal.ts';
import type { FigureStatus } from '#shared/money/figure.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import type { VcRegime } from '#shared/tesvik/girisim/obligation-values.ts';
import { isQuarter, periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import { YMM_MODULE_LABELS, type YmmBinding, type YmmModule } from '#shared/uyum/ymm/bindings.ts';
import { summarize, type YmmModuleResult, type YmmPart } from '#shared/uyum/ymm/evaluate.ts';
import type { Db } from '../../db/connection.ts';
import type { ArgePeriodRow } from '../../db/stores/tesvik/arge/records.ts';
import { listIhracServiceExports } from '../../db/stores/tesvik/ihracat/records.ts';
import { listTgbCalculations } from '../../db/stores/tesvik/teknokent/records.ts';
import { listContributionUses } from '../../db/stores/tesvik/yatirim/contribution.ts';
import type { YmmFileRow } from '../../db/stores/uyum/ymm.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { periodsBeside } from '../../tesvik/arge/calculation.ts';
import { holdsWholeYear, ONLY_PROVISIONAL } from '../../tesvik/arge/deducted.ts';
import { buildHesapView, settledResearch } from '../../tesvik/arge/settled.ts';
import { buildFikriHaklarView } from '../../tesvik/girisim/ip-view.ts';
import { missedDuties, unrecordedDuty } from '../../tesvik/girisim/missed-duty.ts';
import { buildGirisimlerView } from '../../tesvik/girisim/startup-view.ts';
import { unlimitedDeduction } from '../../tesvik/ihracat/service-view.ts';
import { type DateRange, overlaps } from '../../tesvik/teknokent/exemption/file-days.ts';
import { zoneExemption } from '../../tesvik/teknokent/exemption/year-exemption.ts';
import { reducedBaseOf } from '../../tesvik/yatirim/katki/past-years.ts';
import { outdatedUses } from '../../tesvik/yatirim/katki/settled-uses.ts';

/**
 * Compares the dates as text, which orders them correctly as long as they are written year first,
 * as in '2025-03-01'. Both ends belong to the range, and a missing date lies in none.
 */
const contains = ({ from, to }: DateRange, date: string | null) =>
  date !== null && date >= from && date <= to;

/**
 * The common shape of a figure as the modules hand it over. A null value means that there is no
 * amount, which is not the same as zero.
 */
interface Amount {
  value: DecimalInput | null;
  status: FigureStatus;
}

/** A figure in lira as a part in kuruş; how sure it is goes along. */
function partOf({ value, status }: Amount): YmmPart {
  // Null stays null, so an unknown amount can't pass for zero. A value of 800 lira becomes 80000
  // kuruş. A 'kismi' figure sets the flag without a remark, and a 'tahmini' one gets the remark
  // without the flag.
  return {
    minor: value === null ? null : decimalToMinor(D(value)),
    partial: status === 'kismi',
    remark:
      status === 'tahmini' ? 'Sonuç tahminî: dayandığı yasal değerlerden biri henüz doğrulanmadı.' : null,
  };
}

/** A finalised year speaks by what it kept; an open one by its calculation as it stands, after the open ones before it. */
function* researchPart(
  db: Db,
  period: ArgePeriodRow,
  today: string,
  open: Map<string, ArgeHesapView>,
): Steps<YmmPart> {
  // Both ways below get the same legal values and the same day.
  const moment = { set: legalParameterSet(db).set, today };
  // One period goes in as a list, so the first entry is all there can be; without one the year is
  // still open and has to be calculated.
  const [kept] = yield* settledResearch(db, [period], moment);
  // The reason why a kept result is outdated exists only here; an open calculation has none to
  // report.
  if (kept) return { ...partOf(kept.result.totalUsed), outdated: kept.outdated };
  const view = yield* buildHesapView(db, period, moment, open);
  // Stored only after its own calculation, so that periods worked out later with the same map take
  // this one into account. The callers must therefore share one map and run the periods one after
  // the other.
  open.set(period.id, view);
  // The remark comes after the spread and replaces the one from partOf, while the amount and the
  // partial flag stay.
  return {
    ...partOf(view.totalUsed),
    remark: 'Dönem hesabı kesinleştirilmemiş; tutar kayıtlarla birlikte değişebilir.',
  };
}

/**
 * What one module found. An empty list of parts means that nothing is registered, and basis says
 * what the amount is made of.
 */
interface Sum {
  parts: YmmPart[];
  basis: string;
}

/**
 * The company and the year are enough here, so a caller needn't hold a whole file row.
 */
type YmmFile = Pick<YmmFileRow, 'companyId' | 'year'>;

/** Their records are read within a frame or two. */
const COMPANIES_AT_ONCE = 20;

/** Reads a company's rows together with those of the next ones. */
function readTogether<Row>(
  companyIds: readonly string[],
  read: (some: readonly string[]) => ReadonlyMap<string, Row[]>,
): (companyId: string) => Row[] {
  const known = new Map<string, Row[]>();
  return (companyId) => {
    // Rows are read only when somebody first asks for the company, and a module that no file uses
    // costs no query.
    if (!known.has(companyId)) {
      // The company has to be one of companyIds, since its place in that list decides who is read
      // along with it.
      const first = companyIds.indexOf(companyId);
      // Of 45 companies asked for in order, the first call reads places 0 to 19, the 21st company
      // brings 20 to 39, and the 41st the remaining five, because slice stops at the end.
      const some = companyIds.slice(first, first + COMPANIES_AT_ONCE);
      const rows = read(some);
      // A company without rows gets an empty list, which marks it as read and spares a second
      // query.
      for (const id of some) known.set(id, rows.get(id) ?? []);
    }
    return known.get(companyId) ?? [];
  };
}

/** Reads the modules for any number of files; what several of them ask is read once. */
export class ModuleReader {
  readonly #db: Db;
  readonly #today: string;
  readonly #rightsOf: (companyId: string) => FikriHaklarView['assets'];
  readonly #dealsOf: (companyId: string, day: string) => GirisimlerView['deals'];
  readonly #exportsOf: (companyId: string) => ReturnType<typeof listIhracServiceExports>;

  constructor(db: Db, today: string, files: readonly YmmFile[]) {
    this.#db = db;
    this.#today = today;
    // A company with several files takes one place, and the order of first appearance stays, so
    // reading ahead pays off when the files are resolved in that same order.
    const companies = [...new Set(files.map(({ companyId }) => companyId))];
    const options = (companyIds: readonly string[]) => ({ companyIds, includeArchived: false, today });
    this.#rightsOf = readTogether(companies, (some) =>
      Map.groupBy(buildFikriHaklarView(db, options(some)).assets, ({ asset }) => asset.companyId),
    );
    // The view of the deals depends on the day it is built for, so each day has its own reader.
    // Files whose ranges end on the same day share one.
    const dealsOn = new Map<string, ReturnType<typeof readTogether<GirisimlerView['deals'][number]>>>();
    this.#dealsOf = (companyId, day) => {
      const known =
        dealsOn.get(day) ??
        readTogether(companies, (some) =>
          Map.groupBy(
            buildGirisimlerView(db, { ...options(some), today: day }).deals,
            ({ deal }) => deal.companyId,
          ),
        );
      dealsOn.set(day, known);
      return known(companyId);
    };
    this.#exportsOf = readTogether(companies, (some) =>
      Map.groupBy(
        listIhracServiceExports(db, { companyIds: some, statuses: ['aktif'] }),
        (row) => row.companyId,
      ),
    );
  }

  *resolve({ module, note }: YmmBinding, file: YmmFile, range: DateRange): Steps<YmmModuleResult> {
    // A line without a module still gets a result with its note, and no store is touched.
    if (!module)
      return {
        module,
        status: 'modul_yok',
        amountMinor: null,
        recordCount: 0,
        basis: 'Programda bu kalem için hesap modülü yok.',
        note,
      };
    const { parts, basis } = yield* this.#sumOf(module, file, range);
    // Gives whoever runs the steps another place to pause between two modules, since most of the
    // branches have none of their own.
    yield;
    return summarize(parts, `${YMM_MODULE_LABELS[module]}: ${basis}`, module);
  }

  /** What a missed duty to invest has taken back of the year's relief, or may have where nobody recorded it. */
  #lostParts(regime: VcRegime, { companyId, year: incomeYear }: YmmFile, yearEnd: string, relief: YmmPart[]) {
    const year = { companyId, regime, incomeYear, yearEnd };
    // Unknown amounts count as zero in this sum, and it goes on in lira.
    const amount = fromMinor(relief.reduce((sum, { minor }) => sum + (minor ?? 0), 0));
    const unrecorded = unrecordedDuty(this.#db, year, amount, this.#today);
    // Each recorded loss becomes a negative part beside the relief: 200 lira lost gives -20000. A
    // loss of unknown size stays null. A duty that nobody recorded adds zero but is partial, which
    // leaves the amount alone and still shows the doubt.
    return [
      ...missedDuties(this.#db, year, this.#today).map(({ lost, text }) => ({
        minor: lost.value && -decimalToMinor(lost.value),
        remark: text,
      })),
      ...(unrecorded ? [{ minor: 0, partial: true, remark: unrecorded }] : []),
    ];
  }

  /**
   * Each branch turns the records of one module into parts and leaves the adding up to resolve.
   * Some select by the file's date range, others by its year, so both have to belong to the same
   * file.
   */
  *#sumOf(module: YmmModule, file: YmmFile, range: DateRange): Steps<Sum> {
    const { companyId, year } = file;
    const db = this.#db;
    const active = { companyIds: [companyId], statuses: ['aktif'] } as const;
    const parts: YmmPart[] = [];
    switch (module) {
      case 'arge-indirim': {
        // A provisional period is part of its year, and a fiscal year may reach into the next calendar year.
        const whole = periodsBeside(db, file).filter(
          (period) => period.fiscalYear === year && overlaps(range, period) && holdsWholeYear(db, period),
        );
        // Annual calculations win. The provisional ones are used only where there is no annual
        // one, otherwise the same expenses would count twice.
        const annual = whole.filter(({ periodKind }) => periodKind === 'yillik');
        // Shared by the periods of this file, so research and design, when both are open, don't
        // each use up the same earnings.
        const open = new Map<string, ArgeHesapView>();
        for (const period of annual) parts.push(yield* researchPart(db, period, this.#today, open));
        for (const period of annual.length ? [] : whole)
          parts.push({
            ...(yield* researchPart(db, period, this.#today, open)),
            partial: true,
            remark: ONLY_PROVISIONAL,
          });
        // The relief is summed before anything is added, because the arguments are evaluated
        // before the outer push. Without any relief there is nothing to take back.
        if (parts.length) parts.push(...this.#lostParts('arge_5746', file, range.to, parts));
        return { parts, basis: 'kullanılan indirim toplamı.' };
      }
      case 'teknokent-istisna': {
        const zone = yield* zoneExemption(db, companyId, range, listTgbCalculations(db, active));
        // No exemption means no parts, and the missed duties aren't looked up either.
        if (!zone) return { parts, basis: 'istisna kazanç toplamı.' };
        parts.push({ ...partOf(zone.exemptIncome), outdated: zone.outdated });
        parts.push(...this.#lostParts('tgb_4691', file, range.to, parts));
        return { parts, basis: 'istisna kazanç toplamı.' };
      }
      case 'fikri-hak': {
        const incomes = this.#rightsOf(companyId)
          .flatMap((asset) => asset.incomes)
          // One that still has to be decided has no amount yet, and counts as unknown.
          .filter(({ income, decision }) => decision !== 'kapsam_disi' && contains(range, income.incomeOn));
        return {
          parts: incomes.map(({ exemption }) => partOf(exemption)),
          basis: 'kapsam içi gelirlerin istisna ön hesabı.',
        };
      }
      case 'hizmet-ihracati': {
        // The tax year on the record decides here, not the date of the invoice or the transfer.
        const ofYear = this.#exportsOf(companyId).filter(({ taxYear }) => taxYear === year);
        // The exports of the year are worked out together, so several invoices still end up as one
        // part.
        const deduction = unlimitedDeduction(db, ofYear, { companyId, year, today: this.#today });
        return deduction
          ? { parts: [{ ...partOf(deduction), atMost: true }], basis: `${year} yılı indirimi.` }
          : { parts, basis: 'kazanç indirimi.' };
      }
      case 'yatirimci-indirimi': {
        // The deals are seen as of the last day of the range, so what happens after it leaves the
        // result alone. A deal without a payment date is kept; a dated one must fall within the
        // range.
        return {
          // What the startup leaves unused later is no part of the year's return.
          parts: this.#dealsOf(companyId, range.to).flatMap(({ deal, deduction }) =>
            // On other deals somebody else puts the money in: the deduction is his.
            deal.dealKind === 'yatirimci_indirimi' &&
            deal.deductionRoute === 'teknogirisim_sermaye' &&
            deduction &&
            (!deal.capitalPaidOn || contains(range, deal.capitalPaidOn))
              ? [partOf(deduction.deduction)]
              : [],
          ),
          basis: 'yatırımcı indirimi toplamı.',
        };
      }
      case 'yatirim-katkisi': {
        // Quarters and whole years both pass: '2025-Q3' and '2025' belong to 2025.
        const uses = listContributionUses(db, active).filter(({ period }) => periodYear(period) === year);
        const outdated = outdatedUses(db, uses);
        // Three quarters of provisional tax aren't the year that its return declares.
        const keyOf = ({ certificateId, source }: (typeof uses)[number]) => `${certificateId} ${source}`;
        // Certificate and source together need an annual entry. One for another source of the same
        // certificate doesn't complete the quarters of this one.
        const whole = new Set(uses.filter(({ period }) => !isQuarter(period)).map(keyOf));
        return {
          parts: uses.map((use) => {
            const partial = !whole.has(keyOf(use));
            return {
              minor: decimalToMinor(toMoney(reducedBaseOf(use))),
              partial,
              remark: partial
                ? 'Katkı Kullanım Defterinde yılın kullanımı yazılmamış; yalnız geçici vergi dönemleri var. Yılın tamamını da yazın.'
                : null,
              outdated: outdated.get(use.id) ?? null,
            };
          }),
          basis: `${year} yılında indirimli orana giren matrah.`,
        };
      }
      default:
        // A module added to the type without a case here fails the type check instead of silently
        // giving no parts.
        return module satisfies never;
    }
  }
}
