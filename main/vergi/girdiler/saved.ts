// What the tax tools take over from filed returns, saved calculations and the calendar.
import { z } from 'zod';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonths, monthRange } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor, fromMinor, minorToLira } from '#shared/money/minor.ts';
import {
  type Basis,
  NOT_RECORDED,
  outdatedBy,
  type Settled,
  settledFigures,
  storedBasis,
} from '#shared/money/settled.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { onDaysThatHold } from '#shared/parametre/tax-deadline.ts';
import type { TaxQuarter } from '#shared/sirket/periods/fiscal-year.ts';
import { ownQuarterDay } from '#shared/sirket/periods/own-quarter-day.ts';
import { titleOfQuarter } from '#shared/sirket/periods/quarter-names.ts';
import { formatTRY, readDecimal } from '#shared/text/display.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { kalemOf } from '#shared/vergi/hesap/result.ts';
import { storedSonuc, type VergiSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { iadeninIstendigiAy } from '#shared/vergi/kdv/inputs.ts';
import {
  KDV_IADE_TURLERI,
  KDV_IADE_TURU_TANIMLARI,
  type KdvIadeTuru,
} from '#shared/vergi/kdv/refund-kinds.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { beyanEdilenKdvDevri } from '../../beyanname/records/carried-vat.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { taxCalculations } from '../../db/schema/index.ts';
import type { DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { listTaxCalendar } from '../../db/stores/takvim/tax-calendar.ts';
import {
  latestMonthlyVat,
  listTaxCalculations,
  type TaxCalculationRow,
} from '../../db/stores/vergi/tax-calculations.ts';
import { HESABI_YENILE, outdatedRun } from './analysis.ts';
import { declaredTaxes } from './declared.ts';
import { nothingCarriedInto } from './first-month.ts';
import { headlinesOf, vatAtTodaysRates } from './legal-values.ts';
import { yearlyCarry } from './yearly-refund.ts';

export const GECICI_VERGI_TURU = TAKVIM_VERGI_TURLERI.gecici;

const DEVIR_BILINMIYORDU =
  'Devreden KDV’nin alındığı kayıtlı hesapta önceki devir bilinmiyordu; devreden tutarı beyannameden yazın.';
const YENIDEN_KAYDET =
  'KDV hesabını o ay için yeniden hesaplayıp kaydedin ya da verdiğiniz beyannameyi Beyannamelere kaydedin.';

interface KdvDevri {
  devreden: Decimal;
  source: SourceRef;
  id: string;
  title: string;
  periodLabel: string;
  createdAt: string;
  /** Why the amount isn't certain. */
  kusur: string | null;
  /** What is wrong with it, where that is all its flaw. */
  hata?: CarryError;
  /** It says no more than that a saved refund was taken off: whoever asked for it has the right amount. */
  iadesiDusuldu?: boolean;
}

/** By how much another amount a month would carry over, had those before it been corrected, and why. */
export interface CarryError {
  minor: number;
  why: string;
  /** When what corrected the months before was saved. */
  since: string;
}

/** What had to be paid takes up what more would have come. */
export function errorAfter(
  { carried, due }: { carried: number; due: number },
  { minor, why, since }: CarryError,
): CarryError | null {
  const more = Math.max(0, (carried || -due) + minor) - carried;
  return more ? { minor: more, why, since } : null;
}

const HESAPTAN_YAPILDI =
  'Beyanname kaydı, önceki devri bilinmeyen bir KDV hesabından yapıldı; beyannamenin kendi tutarlarını Beyanname Analizi ekranında yazın.';
const IADEDEN_ONCE =
  'Beyanname kaydı, o ayın KDV iade hesabından önce bir KDV hesabından yapıldı; istenen iadeyi ve devreden KDV’yi Beyanname Analizi ekranında yazın.';

const refundInput = z.object({
  tur: z.enum(KDV_IADE_TURLERI),
  donem: z.string(),
  talepAyi: z.string().nullable().default(null),
  yilIcindeMahsupMinor: z.number().nullable().catch(null),
  aylar: z.array(z.unknown()).catch([]),
});

/** Deliveries for export bring back VAT that nobody paid: it was never carried over. */
const leavesCarry = (tur: KdvIadeTuru) => KDV_IADE_TURU_TANIMLARI.value[tur].sinir !== 'islemOrani';

/** A year's refund that was told by its totals is none once a month of that year has deducted a part of it. */
const isRefuted = (db: Db, companyId: string, input: z.output<typeof refundInput>, amount: Decimal) =>
  !input.aylar.length &&
  yearlyCarry(db, companyId, {
    ...input,
    enDusukDevreden: null,
    yilIcindeMahsup: minorToLira(input.yilIcindeMahsupMinor),
  }).devredenAylar.some(({ buIadeye }) => buIadeye?.lessThan(amount));

/** What a month's own filed return asks back. */
function filedRefund(db: Db, companyId: string, month: string): Decimal {
  const filed = declaredTaxes.get().kdvDevri(db, companyId, `${addMonths(month, 1)}-01`);
  return filed?.row.periodLabel === month ? filed.iade : ZERO;
}

/** What the next year's returns have asked back already, except the one that asks for this yearly refund. */
export function refundsAskedSince(
  db: Db,
  companyId: string | null,
  { tur, donem, talepAyi }: Parameters<typeof iadeninIstendigiAy>[0],
) {
  if (!companyId || KDV_IADE_TURU_TANIMLARI.value[tur].donem !== 'yil') return [];
  const next = Number(donem) + 1;
  return monthRange(`${next}-01`, `${next}-11`).flatMap((ay) => {
    const filed = ay === talepAyi ? ZERO : filedRefund(db, companyId, ay);
    if (filed.isZero()) return [];
    const others = savedRefund(db, companyId, ay, { except: tur });
    const own = savedRefund(db, companyId, ay).minus(others);
    const tutar = filed.minus(others);
    return tutar.gt(0) ? { ay, tutar, buIade: own.equals(tutar) } : [];
  });
}

/** What the refunds that a month's return asks for take out of the VAT that it would carry over (KDVK md. 29/2 and 32). */
export function savedRefund(
  db: Db,
  companyId: string,
  month: string,
  { except, savedId, until }: { except?: KdvIadeTuru; savedId?: string | undefined; until?: string } = {},
): Decimal {
  const refunds = new Map<KdvIadeTuru, Decimal>();
  const firstSaved = new Map<KdvIadeTuru, string>();
  const yearBefore = String(Number(month.slice(0, 'YYYY'.length)) - 1);
  for (const periodLabel of [month, yearBefore])
    for (const { inputJson, resultJson, id, createdAt } of listTaxCalculations(db, {
      companyId,
      kind: 'kdvIade',
      periodLabel,
      statuses: ['aktif'],
    })) {
      if (until && createdAt > until) continue;
      const { data: input } = refundInput.safeParse(parseJson(inputJson));
      const result = storedSonuc(resultJson);
      if (!input || !result) continue;
      firstSaved.set(input.tur, id);
      if (refunds.has(input.tur) || !leavesCarry(input.tur)) continue;
      const amount = readDecimal(kalemOf(result, 'iadeEdilebilirKdv')?.value);
      // A yearly one that doesn't say its month is asked for by the return that asks for just as much.
      const asking =
        iadeninIstendigiAy(input) ?? (amount?.equals(filedRefund(db, companyId, month)) && month);
      const isAskedHere = asking === month && input.tur !== except;
      const isAsked = isAskedHere && amount !== null && !isRefuted(db, companyId, input, amount);
      refunds.set(input.tur, isAsked ? amount : ZERO);
    }
  // One that is first reckoned later takes what this one leaves, also when this one is reckoned anew.
  const own = (except && firstSaved.get(except)) ?? savedId;
  const isEarlier = (tur: KdvIadeTuru) => !own || (firstSaved.get(tur) ?? '') <= own;
  return topla([...refunds].flatMap(([tur, amount]) => (isEarlier(tur) ? amount : [])));
}

/** What refunds of other kinds ask of the return that asks for this one; of a saved one, what it had to leave to them. */
export function otherRefunds(
  db: Db,
  companyId: string | null,
  girdi: Parameters<typeof iadeninIstendigiAy>[0],
  savedId?: string,
): Decimal {
  const month = iadeninIstendigiAy(girdi);
  return companyId && month ? savedRefund(db, companyId, month, { except: girdi.tur, savedId }) : ZERO;
}

const iadeDusuldu = (refund: Decimal) =>
  `Devreden KDV’den, o ayın kayıtlı KDV iade hesabındaki ${formatTRY(refund)} düşüldü; iadeyi o ayın beyannamesinde istemediyseniz iade hesabını arşivleyin.`;

/** What a month's return leaves over is less by the refund that was reckoned after it, unless somebody entered its own amounts. */
export const madeBeforeRefund = (
  db: Db,
  { source, companyId, periodLabel }: Pick<DeclarationRow, 'source' | 'companyId' | 'periodLabel'>,
  { devreden, iade }: Record<'devreden' | 'iade', Decimal>,
): string | null =>
  source === 'hesaplayici' && devreden.gt(0) && savedRefund(db, companyId, periodLabel).gt(iade)
    ? IADEDEN_ONCE
    : null;

/** A return that was made of a calculation is no surer than that, until somebody enters its own amounts. */
function doubtOfReturn(
  db: Db,
  { row, ...carried }: NonNullable<ReturnType<typeof beyanEdilenKdvDevri>>,
): string | null {
  const { source, taxCalculationId } = row;
  const calculation =
    source === 'hesaplayici' && taxCalculationId ? findById({ db }, taxCalculations, taxCalculationId) : null;
  const result = calculation && storedSonuc(calculation.resultJson);
  if (result?.kalemler.some(({ vurgu, figure }) => vurgu && figure.status === 'kismi'))
    return HESAPTAN_YAPILDI;
  return result ? madeBeforeRefund(db, row, carried) : null;
}

/**
 * What the month before carries over: by its filed return, else by its saved calculation. `asFiled`: whoever compares what
 * was filed asks only whether that return has changed since.
 */
export function oncekiKdvDevri(
  db: Db,
  companyId: string,
  month: string,
  { asFiled = false } = {},
): KdvDevri | null {
  const filed = declaredTaxes.get().kdvDevri(db, companyId, `${month}-01`);
  if (filed) {
    const { devreden, source, row } = filed;
    const { id, periodLabel, createdAt } = row;
    const title = 'Verilen KDV beyannamesi';
    const doubt = doubtOfReturn(db, filed) ?? filed.celiski ?? (asFiled ? filed.duzeltme : null);
    const error = doubt || asFiled ? null : filed.devirKusuru();
    const carry = { devreden, source, id, periodLabel, createdAt, title };
    return error ? { ...carry, kusur: error.why, hata: error } : { ...carry, kusur: doubt };
  }
  const previous = addDays(`${month}-01`, -1).slice(0, 'YYYY-MM'.length);
  const row = latestMonthlyVat(db, companyId, previous);
  const sonuc = row && storedSonuc(row.resultJson);
  const figure = sonuc && kalemOf(sonuc, 'sonrakiDonemeDevreden');
  const whole = readDecimal(figure?.value);
  if (!row || !sonuc || !whole) return devirsizIlkAy(db, companyId, month, previous);
  const refund = Decimal.min(savedRefund(db, companyId, previous), whole);
  const devreden = whole.minus(refund);
  const outdated = outdatedOrigin(db, row, sonuc);
  const error = outdated === null ? null : errorOfSaved(db, row, sonuc, outdated, devreden);
  const doubt = error?.why ?? (figure?.status === 'kismi' ? DEVIR_BILINMIYORDU : null);
  const label = `Kayıtlı KDV hesabı: ${row.title} (${previous} dönemi, sonraki döneme devreden)`;
  return {
    devreden,
    source: src('kayit', row.id, label, { amount: devreden, date: row.asOf, table: 'tax_calculations' }),
    id: row.id,
    title: row.title,
    periodLabel: previous,
    createdAt: row.createdAt,
    kusur: doubt ?? (refund.gt(0) ? iadeDusuldu(refund) : null),
    ...(error && isKnownMove(error) && { hata: error }),
    iadesiDusuldu: !doubt && refund.gt(0),
  };
}

/** By how much an outdated calculation carries another amount on; none where what it has to pay takes up the difference. */
function errorOfSaved(
  db: Db,
  row: TaxCalculationRow,
  sonuc: VergiSonucDto,
  outdated: string,
  devreden: Decimal,
): CarryMove | null {
  const moved = movedCarry(db, row, sonuc);
  if (moved?.why !== outdated || !isKnownMove(moved)) return { why: outdated, minor: null, since: '' };
  const due = topla(
    ['odenecekKdv', 'tecilEdilecekKdv'].map((key) => readDecimal(kalemOf(sonuc, key)?.value) ?? ZERO),
  );
  return errorAfter({ carried: decimalToMinor(devreden), due: decimalToMinor(due) }, moved);
}

/** What a month carries on that was only calculated, today and as it was known then. */
export function calculatedCarry(db: Db, companyId: string, month: string, knownAt: string) {
  const saved = listTaxCalculations(db, { companyId, kind: 'kdv', periodLabel: month, statuses: ['aktif'] });
  const today = saved.length ? oncekiKdvDevri(db, companyId, addMonths(month, 1)) : null;
  // One that didn't know what it took over tells no more than a month without a record.
  if (!today || today.kusur === DEVIR_BILINMIYORDU || !saved.some(({ id }) => id === today.id)) return null;
  const wholeOf = ({ resultJson }: TaxCalculationRow) => {
    const sonuc = storedSonuc(resultJson);
    return readDecimal(sonuc && kalemOf(sonuc, 'sonrakiDonemeDevreden')?.value);
  };
  const [whole] = saved.flatMap((row) => (row.createdAt > knownAt ? [] : (wholeOf(row) ?? [])));
  // One that was saved only later may have been asked for all the same.
  const then = savedRefund(db, companyId, month, { until: knownAt });
  const refund = then.isZero() ? savedRefund(db, companyId, month) : then;
  const { hata } = today;
  return {
    periodLabel: month,
    was: whole ? decimalToMinor(Decimal.max(whole.minus(refund), ZERO)) : null,
    now: decimalToMinor(today.devreden),
    since: today.createdAt,
    // Who filed a return since then went by its own month's, which may have been right.
    error: hata && hata.since > knownAt ? hata : null,
  };
}

function devirsizIlkAy(db: Db, companyId: string, month: string, periodLabel: string): KdvDevri | null {
  const none = nothingCarriedInto(db, companyId, `${month}-01`);
  const company = none && getCompany(db, companyId);
  return company
    ? {
        devreden: none.tutar,
        source: none.kaynak,
        id: companyId,
        title: none.neden,
        periodLabel,
        createdAt: company.createdAt,
        kusur: null,
      }
    : null;
}

export const DEVREDEN_KDV = 'önceki dönemden devreden KDV';

/** Why a saved month's carry-over no longer fits, and by how much; null where that isn't known. */
type CarryMove = Omit<CarryError, 'minor'> & { minor: number | null };

const isKnownMove = (move: CarryMove): move is CarryError => move.minor !== null;

/** A saved month that took its carry-over from the records no longer fits once that is another one. */
function outdatedCarry(
  db: Db,
  companyId: string,
  what: string,
  month: string,
  used: string,
  taken: Decimal,
): CarryMove | null {
  const today = oncekiKdvDevri(db, companyId, month);
  if (used === NOT_RECORDED && today?.devreden.isZero()) return null;
  const now: Basis = today ? { [DEVREDEN_KDV]: formatTRY(today.devreden) } : {};
  const moved = outdatedBy(what, { [DEVREDEN_KDV]: used }, now, YENIDEN_KAYDET);
  const why = moved ?? (today?.iadesiDusuldu ? null : today?.kusur);
  if (!why) return null;
  const isKnown = today && (today.hata !== undefined || !today.kusur || today.iadesiDusuldu);
  const minor = isKnown ? decimalToMinor(today.devreden.minus(taken)) + (today.hata?.minor ?? 0) : null;
  return { why, minor, since: (moved ? today?.createdAt : today?.hata?.since) ?? '' };
}

const storedInput = z.looseObject({
  kaynakRunId: z.string().nullish(),
  donem: z.string().nullish(),
  oncekiDonemDevredenMinor: z.number().nullish(),
});

/** What a saved month took over from the one before: an earlier build told it only by the field that was left empty. */
function carriedInto(row: TaxCalculationRow, sonuc: VergiSonucDto, isTyped: boolean): string | undefined {
  const basis = storedBasis(row);
  if (basis) return basis[DEVREDEN_KDV];
  const used = readDecimal(kalemOf(sonuc, 'oncekiDonemDevreden')?.value);
  return used && !isTyped ? formatTRY(used) : undefined;
}

const offeredSchema = z.looseObject({ teklifler: z.array(z.unknown()).nullish().catch(null) });
const wasOfferedNothing = ({ sourcesJson }: TaxCalculationRow): boolean =>
  offeredSchema.safeParse(parseJson(sourcesJson)).data?.teklifler?.length === 0;

/**
 * Why a saved VAT no longer stands, its month's carry-over or its rates, or the analysis of what an earlier build saved.
 */
export function outdatedOrigin(db: Db, row: TaxCalculationRow, sonuc: VergiSonucDto): string | null {
  const known = knownOrigins(db);
  const before = known.get(row.id);
  if (before !== undefined) return before;
  const found = compareOrigin(db, row, sonuc);
  known.set(row.id, found);
  return found;
}

/** Every month asks for all those before it. */
const knownOrigins = knownUntilWritten<string | null>();

function compareOrigin(db: Db, row: TaxCalculationRow, sonuc: VergiSonucDto): string | null {
  const { companyId, kind, inputJson } = row;
  const { data: input } = storedInput.safeParse(parseJson(inputJson));
  const what = nameOfSaved(row);
  const atTodaysRates = kind === 'kdv' && vatAtTodaysRates(db, row, sonuc);
  const corrected = atTodaysRates && outdatedBy(what, headlinesOf(sonuc), atTodaysRates, HESABI_YENILE);
  if (corrected || !companyId || !input) return corrected || null;
  if (input.kaynakRunId && !storedBasis(row))
    return outdatedRun(db, { companyId, kind }, what, input.kaynakRunId);
  return movedCarry(db, row, sonuc)?.why ?? null;
}

const knownMoves = knownUntilWritten<CarryMove | null>();

/** Whether another amount is carried into a saved month today. */
function movedCarry(db: Db, row: TaxCalculationRow, sonuc: VergiSonucDto): CarryMove | null {
  const known = knownMoves(db);
  const before = known.get(row.id);
  if (before !== undefined) return before;
  const found = compareCarry(db, row, sonuc);
  known.set(row.id, found);
  return found;
}

function compareCarry(db: Db, row: TaxCalculationRow, sonuc: VergiSonucDto): CarryMove | null {
  const { companyId, kind, inputJson, createdAt } = row;
  const { data: input } = storedInput.safeParse(parseJson(inputJson));
  if (!companyId || kind !== 'kdv' || !input?.donem) return null;
  const what = nameOfSaved(row);
  const taken = readDecimal(kalemOf(sonuc, 'oncekiDonemDevreden')?.value) ?? ZERO;
  const typed = input.oncekiDonemDevredenMinor;
  const used = carriedInto(row, sonuc, typeof typed === 'number');
  if (used !== undefined) return outdatedCarry(db, companyId, what, input.donem, used, taken);
  if (!typed || !wasOfferedNothing(row)) return null;
  // What somebody typed stays his, unless a calculation that was saved late shows from where he had it.
  const previous = addMonths(input.donem, -1);
  const isTakenOver = listTaxCalculations(db, { companyId, kind, periodLabel: previous }).some((before) => {
    const result = storedSonuc(before.resultJson);
    const carried = readDecimal(result && kalemOf(result, 'sonrakiDonemeDevreden')?.value);
    return carried && decimalToMinor(carried) === typed;
  });
  return isTakenOver
    ? outdatedCarry(db, companyId, what, input.donem, formatTRY(fromMinor(typed)), taken)
    : declaredTaxes
        .get()
        .kdvBosluktanOnce(db, { companyId, updatedAt: createdAt, filedAt: null }, input.donem);
}

export const nameOfSaved = ({ title }: TaxCalculationRow): string => `Kayıtlı "${title}" hesabı`;

/** A saved result as others read it. */
export const settledResult = (sonuc: VergiSonucDto, outdated: string | null): Settled<VergiSonucDto> => ({
  result: outdated ? { ...settledFigures(sonuc, outdated), uyarilar: [outdated, ...sonuc.uyarilar] } : sonuc,
  outdated,
});

/** The saved VAT of a month; none when it can't be read. */
export function savedVat(db: Db, row: TaxCalculationRow): Settled<VergiSonucDto> | null {
  const sonuc = storedSonuc(row.resultJson);
  return sonuc && settledResult(sonuc, outdatedOrigin(db, row, sonuc));
}

/** "2026-Ç3" is the calendar's word for "2026-Q3"; the fourth quarter may bear the year alone. */
function labelOfRow({ periodLabel, title }: { periodLabel: string | null; title: string }): string | null {
  const [, year, quarter] = /^(\d{4})-Ç(\d)/.exec(periodLabel ?? '') ?? [];
  if (year) return `${year}-Q${quarter}`;
  return /^\d{4}$/.test(periodLabel ?? '') && title.includes('4. dönem') ? `${periodLabel}-Q4` : null;
}

/** The calendar's rows of a fiscal year's provisional periods, each with its number in that year. */
export function geciciVergiSatirlari(db: Db, quarters: readonly TaxQuarter[]) {
  const from = quarters[0]?.endDate ?? '';
  const calendar = from ? onDaysThatHold(listTaxCalendar(db)) : [];
  const rows = calendar.filter(({ taxType, dueDate }) => taxType === GECICI_VERGI_TURU && dueDate >= from);
  return rows.flatMap((row) => {
    const quarter = quarters.find(({ label }) => label === labelOfRow(row));
    if (!quarter) return [];
    const dueDate = ownQuarterDay(quarter) ?? row.dueDate;
    return { ...row, title: titleOfQuarter(row.title, quarter), dueDate, donem: quarter.number };
  });
}

export const geciciVergiTakvimi = (db: Db, quarters: readonly TaxQuarter[]): Map<number, string> =>
  new Map(geciciVergiSatirlari(db, quarters).map(({ donem, dueDate }) => [donem, dueDate]));
