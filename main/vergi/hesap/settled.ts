// Whether a saved calculation still fits the records from which it was made.
import { z } from 'zod';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { type Basis, NOT_RECORDED, outdatedBy, type Settled, storedBasis } from '#shared/money/settled.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { REESKONT_HESAPLARI } from '#shared/vergi/degerleme/rediscount-accounts.ts';
import { amountField, inLira } from '#shared/vergi/hesap/inputs.ts';
import { kalemOf } from '#shared/vergi/hesap/result.ts';
import { storedSonuc, toSonucDto, type VergiSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { KDV_IADE_TURU_TANIMLARI } from '#shared/vergi/kdv/refund-kinds.ts';
import { type VergiHesapIstegi, vergiHesapIstegiSchema } from '#shared/vergi/requests.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { completedRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import type { TaxCalculationRow } from '../../db/stores/vergi/tax-calculations.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { ledgerState, runTool, type ToolScope } from '../araclar/adapters.ts';
import { HESABI_YENILE } from '../girdiler/analysis.ts';
import { headlinesOf, legalValuesTouched } from '../girdiler/legal-values.ts';
import {
  BILINMIYOR,
  EN_DUSUK_DEVREDEN,
  isTakenAnyway,
  type OfferedAmount,
  offeredAmounts,
} from '../girdiler/offered.ts';
import { DEVREDEN_KDV, nameOfSaved, otherRefunds, outdatedOrigin, settledResult } from '../girdiler/saved.ts';
import { isGoneWithClosing, MOST_ACCOUNTS } from '../girdiler/suggestions.ts';
import { yearlyCarry } from '../girdiler/yearly-refund.ts';
import { sirketVarsayimi } from './company-assumption.ts';

/** Amounts that an earlier build kept here, each with why it wasn't certain even then. */
const earlierSchema = z.record(z.string(), z.object({ tutar: z.string(), kusur: z.string().nullable() }));
const storedSources = z.object({
  kayitlar: earlierSchema.catch({}),
  /** What was taken although it wasn't certain. */
  kusurlular: z.array(z.string()).catch([]),
  /** All that was offered, taken or not; none of an earlier build's. */
  teklifler: z.array(z.string()).nullable().catch(null),
  /** The period that was chosen: two fiscal years may bear the name in the input. */
  periodId: z.string().nullable().catch(null),
  /** That of the analysis whose amounts were offered. */
  analizDonemi: z.string().nullable().catch(null),
  /** The state of the ledger from which a partner's interest was worked out. */
  muavin: z.string().nullable().catch(null),
});
const sourcesOf = ({ sourcesJson }: TaxCalculationRow) =>
  storedSources.safeParse(parseJson(sourcesJson)).data ?? storedSources.parse({});

/** What a calculation took over from the records. */
export interface Taken {
  basis: Basis;
  kusurlular: readonly string[];
  teklifler: readonly string[] | null;
  analizDonemi: string | null;
  muavin: string | null;
}
export const NOTHING_TAKEN: Taken = {
  basis: {},
  kusurlular: [],
  teklifler: null,
  analizDonemi: null,
  muavin: null,
};

function takenBy(row: TaxCalculationRow): Omit<Taken, 'muavin'> {
  const { kayitlar, kusurlular, teklifler, analizDonemi } = sourcesOf(row);
  const basis = storedBasis(row);
  if (basis) return { basis, kusurlular, teklifler, analizDonemi };
  const earlier = Object.entries(kayitlar);
  return {
    basis: Object.fromEntries(earlier.map(([name, { tutar }]) => [name, tutar])),
    kusurlular: earlier.flatMap(([name, { kusur }]) => (kusur ? name : [])),
    teklifler,
    analizDonemi,
  };
}

const NO_MONEY = formatMoneyMinor(0);

type Entered = readonly [field: string, minor: number | bigint];

/** Every amount of an input, in kuruş, an empty one as nothing; of an income also what its costs leave. */
function amountsIn(input: unknown): Entered[] {
  if (typeof input !== 'object' || input === null) return [];
  const { brutMinor, gercekGiderMinor } = input as Partial<Record<string, unknown>>;
  const left =
    typeof brutMinor === 'number' && typeof gercekGiderMinor === 'number'
      ? [['', brutMinor - gercekGiderMinor] as const]
      : [];
  return [
    ...left,
    ...Object.entries(input).flatMap(([name, value]) =>
      name.endsWith('Minor') && (typeof value === 'number' || value === null)
        ? [[name, value ?? 0] as const]
        : amountsIn(value),
    ),
  ];
}

function enteredIn({ arac, girdi }: VergiHesapIstegi): Entered[] {
  if (arac !== 'reeskont') return amountsIn(girdi);
  // Several notes may make up an account's balance.
  const balances = REESKONT_HESAPLARI.map((account): Entered => {
    const notes = girdi.satirlar.filter(({ hesap }) => hesap === account);
    return [amountField(`h${account}`), sumMinor(notes.map(({ nominalMinor }) => nominalMinor))];
  });
  return [...amountsIn(girdi), ...balances];
}

interface Scope extends ToolScope {
  companyId: string;
}

/** What an input took over from the records, to the kuruş, whether it was typed or not. */
export function* takenAmounts(
  db: Db,
  { companyId, periodId }: Scope,
  istek: VergiHesapIstegi,
  today: string,
): Steps<Taken> {
  const source = 'kaynakRunId' in istek.girdi && istek.girdi.kaynakRunId;
  const ofSource = source ? completedRunRef(db, source)?.periodId : null;
  const { runId, amounts } = yield* offeredAmounts(
    db,
    { companyId, periodId: ofSource ?? periodId },
    istek,
    today,
  );
  const entered = enteredIn(istek);
  const amountsEntered = new Set(entered.flatMap(([, minor]) => (minor ? formatMoneyMinor(minor) : [])));
  // Nearly every input holds some 0.
  const zeroFields = new Set(entered.flatMap(([field, minor]) => (minor ? [] : field)));
  // A month whose carry-over was left empty takes the program's.
  const leftEmpty =
    istek.arac === 'kdv' && istek.girdi.mod === 'donem' && istek.girdi.oncekiDonemDevredenMinor === null;
  const taken = amounts.filter(
    ({ name, key, tutar }) =>
      leftEmpty ||
      isTakenAnyway(name) ||
      amountsEntered.has(tutar) ||
      (tutar === NO_MONEY && key !== null && zeroFields.has(amountField(key))),
  );
  return {
    basis: { ...basisOf(taken), ...withoutCarry(istek, amounts) },
    kusurlular: taken.flatMap(({ name, kusur }) => (kusur ? name : [])),
    teklifler: amounts.map(({ name }) => name),
    analizDonemi: (runId && completedRunRef(db, runId)?.periodId) || null,
    muavin: yield* ledgerBehind(db, companyId, istek),
  };
}

const basisOf = (amounts: readonly OfferedAmount[]): Basis =>
  Object.fromEntries(amounts.map(({ name, tutar }) => [name, tutar]));

/** A month that began with nothing, as long as nobody had recorded the one before it. */
const withoutCarry = ({ arac, girdi }: VergiHesapIstegi, offered: readonly OfferedAmount[]): Basis =>
  arac === 'kdv' && girdi.mod === 'donem' && !girdi.oncekiDonemDevredenMinor && !offered.length
    ? { [DEVREDEN_KDV]: NOT_RECORDED }
    : {};

/** What a taken amount stands together with today: the form's field takes one amount for all of them. */
function joinedWithOthers(taken: Basis, offered: readonly OfferedAmount[]): Basis {
  const joined = Object.keys(taken).flatMap((name) => {
    const whole = offered.find(
      (one) => one.name.startsWith(`${name} ve `) || one.name.startsWith(`${name}, `),
    );
    const others = whole?.name.slice(name.length).replace(/^( ve|,) (.*) birlikte$/, '$2 ile birlikte');
    return whole ? [[name, `${others} ${whole.tutar}`] as const] : [];
  });
  return Object.fromEntries(joined);
}

/** Of a field that was left at 0, or at what the records gave, what they offer for it since. */
function arisenSince(
  { basis, teklifler }: Pick<Taken, 'basis' | 'teklifler'>,
  istek: VergiHesapIstegi,
  offered: readonly OfferedAmount[],
): Basis {
  if (!teklifler) return {};
  const entered = new Map(enteredIn(istek).map(([field, minor]) => [field, formatMoneyMinor(minor)]));
  const ofRecords = [NO_MONEY, ...Object.values(basis)];
  // The last offer for a field holds those before it.
  const wholes = new Map(offered.flatMap((one) => (one.key ? [[one.key, one] as const] : [])));
  return Object.fromEntries(
    [...wholes].flatMap(([key, { name, tutar }]) => {
      const amount = entered.get(amountField(key));
      const isNew = tutar !== NO_MONEY && tutar !== amount && !teklifler.includes(name);
      return isNew && amount && ofRecords.includes(amount) ? [[name, tutar]] : [];
    }),
  );
}

/** What a refund was told of its return before that was recorded, and what it declares. */
function otherThanDeclared(
  teklifler: readonly string[] | null,
  istek: VergiHesapIstegi,
  offered: readonly OfferedAmount[],
): { told: Basis; declares: Basis } {
  if (istek.arac !== 'kdvIade' || !teklifler) return { told: {}, declares: {} };
  const entered = new Map(enteredIn(istek).map(([field, minor]) => [field, formatMoneyMinor(minor)]));
  const since = offered.filter(({ name, key }) => key && !teklifler.includes(name));
  return {
    told: Object.fromEntries(since.map(({ name, key }) => [name, entered.get(amountField(key ?? '')) ?? ''])),
    declares: basisOf(since),
  };
}

/** The accounts of related parties that the books have only since; each is a row of its own in the form. */
function partiesSince(
  teklifler: readonly string[] | null,
  istek: VergiHesapIstegi,
  offered: readonly OfferedAmount[],
): Basis {
  // Of more accounts than are offered, another one may be among the largest today.
  if (istek.arac !== 'transferFiyat' || !teklifler || teklifler.length >= MOST_ACCOUNTS) return {};
  const entered = new Set(enteredIn(istek).map(([, minor]) => formatMoneyMinor(minor)));
  return basisOf(offered.filter(({ name, tutar }) => !teklifler.includes(name) && !entered.has(tutar)));
}

/** A yearly refund is worked out before the return that asks for it: once that is filed, it may have left enough. */
function leavesRefund(
  db: Db,
  { id, companyId }: TaxCalculationRow,
  sonuc: VergiSonucDto,
  istek: VergiHesapIstegi,
): boolean {
  const refund = istek.arac === 'kdvIade' && kalemOf(sonuc, 'iadeEdilebilirKdv')?.value;
  if (!refund) return false;
  const { enDusukDevreden } = yearlyCarry(db, companyId, inLira(istek.girdi));
  return enDusukDevreden?.minus(otherRefunds(db, companyId, istek.girdi, id)).gte(refund) ?? false;
}

/** Why amounts that were taken over no longer stand in the records, or stand there in doubt. */
function outdatedTaken(
  db: Db,
  scope: Scope,
  row: TaxCalculationRow,
  sonuc: VergiSonucDto,
  istek: VergiHesapIstegi,
  today: string,
) {
  const { basis, kusurlular, teklifler, analizDonemi } = takenBy(row);
  // The month before has its say with the carry-over.
  if (istek.arac === 'kdv' || !(Object.keys(basis).length || teklifler)) return null;
  const { companyId, periodId } = scope;
  const offered = atOnce(
    offeredAmounts(db, { companyId, periodId: analizDonemi ?? periodId }, istek, today, row.id),
  );
  const now = { ...joinedWithOthers(basis, offered.amounts), ...basisOf(offered.amounts) };
  const arisen = {
    ...arisenSince({ basis, teklifler }, istek, offered.amounts),
    ...partiesSince(teklifler, istek, offered.amounts),
  };
  const refund = otherThanDeclared(teklifler, istek, offered.amounts);
  const unknown = Object.fromEntries(Object.keys(arisen).map((name) => [name, NOT_RECORDED]));
  const isConfirmed = basis[EN_DUSUK_DEVREDEN] === BILINMIYOR && leavesRefund(db, row, sonuc, istek);
  const then = Object.entries(basis).filter(
    ([name]) =>
      !(isConfirmed && name === EN_DUSUK_DEVREDEN) &&
      (name in now || !offered.isClosed || !isGoneWithClosing(name)),
  );
  return (
    outdatedBy(nameOfSaved(row), Object.fromEntries(then), now, HESABI_YENILE) ??
    outdatedBy(nameOfSaved(row), refund.told, refund.declares, HESABI_YENILE) ??
    outdatedBy(nameOfSaved(row), unknown, arisen, HESABI_YENILE) ??
    offered.amounts.find(
      ({ name, kusur }) =>
        kusur &&
        name in basis &&
        // An estimate was taken knowingly, but not what its books have become since.
        (!kusurlular.includes(name) || kusur === offered.awaited) &&
        !(offered.isClosed && isGoneWithClosing(name)),
    )?.kusur ??
    null
  );
}

function* ledgerBehind(db: Db, companyId: string, { arac, girdi }: VergiHesapIstegi): Steps<string | null> {
  const muavin = arac === 'adat' && girdi.kaynak === 'muavin' && girdi.muavin;
  return muavin ? yield* ledgerState(db, companyId, muavin) : null;
}

/** Certificates change without any upload or legal value. */
const restsOnCertificates = ({ arac, girdi }: VergiHesapIstegi): boolean =>
  arac === 'tesvik' ? girdi.oranKaynagi === 'belge' : arac === 'indirimliKv' && girdi.belgeler.length > 0;

/** An earlier build told a year's refund by its totals, whatever its months had deducted. */
const isToldByTotals = (row: TaxCalculationRow, istek: VergiHesapIstegi): boolean =>
  istek.arac === 'kdvIade' &&
  KDV_IADE_TURU_TANIMLARI.value[istek.girdi.tur].donem === 'yil' &&
  !(EN_DUSUK_DEVREDEN in takenBy(row).basis);

/** Whether the company's card or periods, which tell its tax and whose law holds for a year, were written since. */
const companyTouched = (db: Db, companyId: string, since: string): boolean =>
  [getCompany(db, companyId), ...listFiscalPeriods(db, companyId, { includeArchived: true })].some(
    (record) => record && record.updatedAt > since,
  );

/** What the same input gives today, where legal values, certificates, its company or its ledger have become others. */
function outdatedAmounts(
  db: Db,
  scope: ToolScope,
  row: TaxCalculationRow,
  sonuc: VergiSonucDto,
  istek: VergiHesapIstegi,
) {
  const { arac } = istek;
  const { companyId } = scope;
  const ofCertificates = restsOnCertificates(istek);
  // Everybody reads what was calculated for no company, but not everybody its certificates.
  if (ofCertificates && !companyId) return null;
  const { muavin: ledger } = sourcesOf(row);
  // What a month gives follows from the one before, too; and an earlier build didn't keep which ledger it had read.
  if (arac === 'kdv' || (arac === 'adat' && istek.girdi.kaynak === 'muavin' && !ledger)) return null;
  const ledgerToday = ledger && companyId ? atOnce(ledgerBehind(db, companyId, istek)) : null;
  const isMoved = ledgerToday !== ledger;
  const isSame = !isMoved && !ofCertificates && !(companyId && isToldByTotals(row, istek));
  // A refund also follows from what others have taken since, and a ledger's state tells of its days.
  const ofCompany = companyId && arac !== 'kdvIade' && !ledger;
  const isTouched =
    legalValuesTouched(db, arac, row.createdAt) ||
    (ofCompany && companyTouched(db, companyId, row.createdAt));
  if (isSame && !isTouched) return null;
  const outdated = (today: Basis) => outdatedBy(nameOfSaved(row), headlinesOf(sonuc), today, HESABI_YENILE);
  if (isMoved && !ledgerToday) return outdated({});
  // Whoever reads the calculation reaches its company, whose certificates these are.
  const today = headlinesOf(
    toSonucDto(runTool({ db, assertCompanyAccess() {} }, scope, onLedgerOfToday(istek))),
  );
  // An earlier build told with each refund what VAT had been paid for its transactions.
  return outdated(arac === 'kdvIade' ? { ...headlinesOf(sonuc), ...today } : today);
}

/** The upload that an input names may be archived or replaced by now. */
const onLedgerOfToday = (istek: VergiHesapIstegi): VergiHesapIstegi =>
  istek.arac === 'adat' && istek.girdi.muavin
    ? { arac: 'adat', girdi: { ...istek.girdi, muavin: { ...istek.girdi.muavin, batchId: null } } }
    : istek;

/** What is taken for granted of the company since its type was changed. */
function outdatedCompany(db: Db, scope: ToolScope, { uyarilar }: VergiSonucDto, istek: VergiHesapIstegi) {
  const taken = sirketVarsayimi(db, scope, istek);
  return taken && !uyarilar.includes(taken) ? `Şirketin türü değişti. ${taken}` : null;
}

/** Its analysis gives an amount only its sources. */
const inputSchema = z
  .looseObject({})
  .catch({})
  .transform((girdi) => ({ ...girdi, kaynakRunId: null }));

/** A saved result, with why it no longer fits what it was made of; none when it can't be read. */
export function savedResult(
  { db, nowDate }: Pick<HandlerContext, 'db' | 'nowDate'>,
  row: TaxCalculationRow,
): Settled<VergiSonucDto> | null {
  const { companyId, kind, inputJson, resultJson } = row;
  const sonuc = storedSonuc(resultJson);
  if (!sonuc) return null;
  const girdi = inputSchema.parse(parseJson(inputJson));
  const { data: istek } = vergiHesapIstegiSchema.safeParse({ arac: kind, girdi });
  const { periodId } = sourcesOf(row);
  const outdated =
    outdatedOrigin(db, row, sonuc) ??
    (companyId && istek
      ? outdatedTaken(db, { companyId, periodId }, row, sonuc, istek, todayOf({ nowDate }))
      : null) ??
    (istek ? outdatedAmounts(db, { companyId, periodId }, row, sonuc, istek) : null) ??
    (istek ? outdatedCompany(db, { companyId, periodId }, sonuc, istek) : null);
  return settledResult(sonuc, outdated);
}
