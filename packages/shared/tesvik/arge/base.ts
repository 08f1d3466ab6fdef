// Which expenses make up the base of the deduction, and with how much.
import { D, type Decimal, HUNDRED } from '../../money/decimal.ts';
import { estimated, type Figure, figure, missing, partial } from '../../money/figure.ts';
import { decimalToMinor, minorToDecimal, sumMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { formatInteger, formatMoneyMinor, formatPercent } from '../../text/display.ts';
import { type InvoiceCopy, TELL_PARTS_APART } from '../invoice-copies.ts';
import type { BaseGap } from './base-gaps.ts';
import type { CertificateStanding } from './certificate.ts';
import {
  ARGE_IND_EXPENSE_CLASS_LABELS,
  type ArgeActivityKind,
  type ArgeBasis,
  type ArgeDeductionKind,
  type ArgeExpenseClass,
  type ArgeGrantEffect,
  type ArgeGrantEligibility,
  deductionKindOf,
} from './records.ts';

export interface GrantLine {
  allocationId: string;
  supportId: string;
  supportLabel: string;
  /** A grant that is still applied for covers nothing yet. */
  supportState: 'kesin' | 'basvuru';
  resolvedMinor: number | null;
  effect: ArgeGrantEffect;
  effectRef: string | null;
  /** Its file at the institution lies in the archive, though it hadn't ended. */
  isPutAwayRunning?: boolean;
}

export interface GrantLeftBehind {
  supportLabel: string;
  projectCode: string;
  grantedMinor: number | null;
}

export interface ExpenseInput {
  id: string;
  label: string;
  expenseDate: string;
  activityKind: ArgeActivityKind | null;
  accountingKind: 'varlik' | 'gider';
  amountMinor: number | null;
  classCode: ArgeExpenseClass | null;
  deductionBasis: ArgeBasis;
  deductionReason: string | null;
  grantEligibility: ArgeGrantEligibility;
  /** Percentage as decimal text. */
  projectSharePercent: string | null;
  depreciationMinor: number | null;
  grants: readonly GrantLine[];
  /** Whether the project's centre, or its support, carries the day of the expense; none without a link. */
  right: CertificateStanding | null;
  /** The company's percentage of ordered work, or why it isn't known; none for work of its own. */
  orderShare: Decimal | string | null;
  /** Whose expense it is in a project of several companies; `belirsiz` while none is marked as this one. */
  spender?: 'sirket' | 'ortak' | 'belirsiz';
  /** Other records of the same invoice, but for those with which it is shared out. */
  copies?: readonly InvoiceCopy[];
  /** What projects take of the invoice together, where that is more than all of it. */
  overshared?: Decimal | null;
  /** A technopark's exemption bears a part of the invoice, too. */
  isInZone?: boolean;
  /** A grant takes a share of an expense like it, whose project was put away: it may have come from there. */
  grantLeftBehind?: GrantLeftBehind | undefined;
  /** Its project has capitalised earlier spending that was deducted whole. */
  followsCapitalized?: boolean;
}

export interface BaseRow {
  id: string;
  label: string;
  deductionKind: ArgeDeductionKind | null;
  baseMinor: number | null;
  /** The first explains a missing amount, or why the law counts nothing of it. */
  notes: string[];
  classCode: ArgeExpenseClass | null;
  pendingGrant: boolean;
  copies: readonly InvoiceCopy[];
  /** Why the law may not count it after all. */
  doubt?: string | null;
}

const SHARED_CLASSES: readonly (ArgeExpenseClass | null)[] = ['amortisman', 'genel_gider'];

/** What an expense is worth to the project before any grant, or why that can't be told. */
function shareOf(expense: ExpenseInput): number | string {
  const { label, accountingKind, amountMinor, depreciationMinor, projectSharePercent, classCode } = expense;
  const amount = accountingKind === 'varlik' ? depreciationMinor : amountMinor;
  if (amount === null)
    return accountingKind === 'varlik'
      ? `${label}: varlığın yıl amortismanı yazılmamış.`
      : `${label}: gider tutarı girilmemiş.`;
  if (projectSharePercent === null)
    return SHARED_CLASSES.includes(classCode) ? `${label}: proje kullanım payı yazılmamış.` : amount;
  return decimalToMinor(minorToDecimal(amount).times(D(projectSharePercent)).dividedBy(HUNDRED));
}

/**
 * What a grant takes out of one period. An asset enters the base year by year with its depreciation, so the grant
 * leaves it at the same pace: over the asset's life exactly the grant is taken off.
 */
function takenOff({ accountingKind, amountMinor, depreciationMinor }: ExpenseInput, grantedMinor: number) {
  if (accountingKind !== 'varlik' || !grantedMinor) return grantedMinor;
  if (!amountMinor || depreciationMinor === null) return null;
  return decimalToMinor(minorToDecimal(depreciationMinor).times(grantedMinor).dividedBy(amountMinor));
}

/** Development costs enter the base when they are spent, not again with their depreciation, unless it is something else's. */
const isDeductedTwice = (expense: ExpenseInput): boolean =>
  expense.followsCapitalized === true &&
  expense.classCode === 'amortisman' &&
  expense.accountingKind === 'gider' &&
  !expense.deductionReason;

interface SharedExpense {
  projectId: string;
  classCode: ArgeExpenseClass | null;
  deductionBasis: ArgeBasis | null;
  projectSharePercent: string | null;
}

const takenPercent = ({ classCode, deductionBasis, projectSharePercent }: SharedExpense): Decimal | null =>
  classCode === 'kapsam_disi' || deductionBasis === 'esas_degil'
    ? D(0)
    : projectSharePercent === null
      ? null
      : D(projectSharePercent);

/**
 * An invoice that stands with its whole amount under several projects is shared out where each names its percentage:
 * then it is no copy, and together they take no more than all of it.
 */
export function sharedOut(
  expense: SharedExpense,
  copies: readonly InvoiceCopy[],
  expenseOf: (id: string) => SharedExpense | undefined,
): Pick<ExpenseInput, 'copies' | 'overshared'> {
  const whole = copies.filter(({ sameAmount }) => sameAmount);
  // Twice under one project it was entered twice.
  if (whole.some(({ id }) => expenseOf(id)?.projectId === expense.projectId)) return { copies };
  const shares = [expense, ...whole.map(({ id }) => expenseOf(id))].map((one) => one && takenPercent(one));
  const known = shares.flatMap((share) => share ?? []);
  if (!whole.length || known.length < shares.length) return { copies };
  const sum = known.reduce((all, share) => all.plus(share), D(0));
  return {
    copies: copies.filter(({ sameAmount }) => !sameAmount),
    overshared: sum.greaterThan(HUNDRED) ? sum : null,
  };
}

/** Of a cost of the whole company a technopark's exemption may bear a part: the projects have only the rest. */
export function besideZone(
  expense: SharedExpense,
  shared: ReturnType<typeof sharedOut>,
  zoneShare: Decimal | null,
): Pick<ExpenseInput, 'copies' | 'overshared' | 'isInZone'> {
  const own = takenPercent(expense) ?? HUNDRED;
  if (!zoneShare?.greaterThan(0) || own.isZero()) return shared;
  const sum = (shared.overshared ?? own).plus(zoneShare.times(HUNDRED));
  // Whoever types a third and two thirds has a little more.
  return sum.toDecimalPlaces(1).greaterThan(HUNDRED)
    ? { ...shared, overshared: sum, isInZone: true }
    : shared;
}

/** The part of the expense that enters the base, given what each grant takes out of it. */
function baseOf(
  expense: ExpenseInput,
  effectOf: (grant: GrantLine) => ArgeGrantEffect,
): Pick<BaseRow, 'baseMinor' | 'notes' | 'pendingGrant'> {
  const { label, classCode, deductionBasis, grants, right, orderShare, spender } = expense;
  const pendingGrant = grants.some(({ supportState }) => supportState === 'basvuru');
  const unknown = (...notes: string[]) => ({ baseMinor: null, notes, pendingGrant });
  const outside = (...notes: string[]) => ({ baseMinor: 0, notes, pendingGrant: false });
  if (right?.state === 'iptal') return outside(right.reason ?? '');
  if (spender === 'ortak') return outside('Proje ortaklarının harcamaları şirketin indirimine girmez.');
  if (classCode === null) return unknown(`${label}: harcama sınıfı yazılmamış.`);
  if (classCode === 'kapsam_disi' || deductionBasis === 'esas_degil') return outside();
  if (deductionBasis === 'belirsiz')
    return unknown(`${label}: indirime esas olup olmadığına karar verilmemiş.`);
  if (right?.state === 'belirsiz') return unknown(`${label}: ${right.reason}`);
  if (isDeductedTwice(expense))
    return unknown(
      `${label}: projenin aktifleştirilen harcamaları yapıldıkları yıl indirildi; onların amortismanı ikinci kez indirilemez. Bu amortisman onlarınsa sınıfını "Kapsam dışı" yapın, başka bir varlığınsa bunu "İndirim kararının gerekçesi" alanına yazın.`,
    );
  if (spender === 'belirsiz')
    return unknown(
      `${label}: gider bir proje ortağına yazılmış, ama hangi tarafın bu şirket olduğu belli değil. Projenin taraflarında şirketi "Şirketin kendisi" olarak işaretleyin.`,
    );
  if (typeof orderShare === 'string') return unknown(`${label}: ${orderShare}`);

  const share = shareOf(expense);
  if (typeof share === 'string') return unknown(share);
  if (expense.overshared)
    return unknown(
      `${label}: aynı fatura projelere${expense.isInZone ? ' ve teknokent istisnasının ortak giderlerine' : ''} toplam ${formatPercent(expense.overshared.dividedBy(HUNDRED))} oranında dağıtılmış; payların toplamı %100'ü aşamaz. Kayıtlarda faturanın tamamı yazılıysa proje kullanım paylarını düzeltin. ${TELL_PARTS_APART}.`,
    );
  const undecided = grants.filter((grant) => effectOf(grant) === 'dogrulanmali');
  if (undecided.length)
    return unknown(
      ...undecided.map(
        ({ supportLabel }) =>
          `${label}: "${supportLabel}" hibesinin tabana etkisi için önce karar yazılmalıdır.`,
      ),
    );
  const taken = grants.filter((grant) => grant.supportState === 'kesin' && effectOf(grant) === 'dusulur');
  const unresolved = taken.find(({ resolvedMinor }) => resolvedMinor === null);
  if (unresolved)
    return unknown(`${label}: "${unresolved.supportLabel}" hibesinin tahsis tutarı belli değil.`);
  const granted = takenOff(
    expense,
    taken.reduce((sum, { resolvedMinor }) => sum + (resolvedMinor ?? 0), 0),
  );
  if (granted === null) return unknown(`${label}: varlığın maliyeti girilmemiş; hibe payı düşülemiyor.`);
  const spent = granted ? Math.max(0, share - granted) : share;
  const own = orderShare ? decimalToMinor(minorToDecimal(spent).times(orderShare).dividedBy(HUNDRED)) : spent;
  return { baseMinor: own, notes: [], pendingGrant };
}

/** Whoever enters a merged project's expense anew may forget its grant. */
function forgottenGrant({ label, grants, grantEligibility, grantLeftBehind: left }: ExpenseInput) {
  if (!left || grants.length || grantEligibility === 'uygun_degil') return null;
  const granted = left.grantedMinor === null ? '' : `${formatMoneyMinor(left.grantedMinor)} `;
  return `${label}: arşivdeki ${left.projectCode} projesinin aynı gün ve tutardaki giderinde ${granted}"${left.supportLabel}" hibesi var. Gider oradan buraya yazıldıysa hibeyi Tahsisler ve Çakışma Kontrolü ekranında bu gidere de tahsis edin; ayrı bir giderse sınıfında "Hibeye uygun değil" seçin.`;
}

/** Why what an expense has in the base may be lost, or a grant may have been taken off that there isn't. */
function doubtOf(expense: ExpenseInput, { baseMinor, notes }: Pick<BaseRow, 'baseMinor' | 'notes'>) {
  const { right, grants } = expense;
  const grant = grants.find(
    ({ isPutAwayRunning, effect, supportState }) =>
      isPutAwayRunning && effect === 'dusulur' && supportState === 'kesin',
  );
  if (grant && baseMinor !== null && !notes.length)
    return `"${grant.supportLabel}" hibesi indirim tabanından düşülüyor, ama kurum dosyası bitmeden arşive alınmış. Dosya yanlışlıkla açıldıysa hibenin tahsislerini ve destek kaydını da arşive alın; destek bittiyse dosyayı yeniden etkinleştirip aşamasını güncelleyin.`;
  return baseMinor ? (right?.doubt ?? forgottenGrant(expense)) : null;
}

export const classifyArgeIndExpenses = (expenses: readonly ExpenseInput[]): BaseRow[] =>
  expenses.map((expense) => {
    const base = baseOf(expense, ({ effect }) => effect);
    return {
      id: expense.id,
      label: expense.label,
      deductionKind: expense.activityKind && deductionKindOf(expense.activityKind),
      classCode: expense.classCode,
      copies: expense.copies ?? [],
      doubt: doubtOf(expense, base),
      ...base,
    };
  });

/** The expense's base if no grant were taken out of it; none when that can't be told. */
export const baseWithoutGrants = (expense: ExpenseInput): number | null =>
  baseOf(expense, () => 'dusulmez').baseMinor;

export interface ClassSum {
  /** None while the expenses wait for theirs. */
  classCode: ArgeExpenseClass | null;
  label: string;
  baseMinor: number;
  rowCount: number;
  unknownCount: number;
}

export interface BaseSummary {
  kind: ArgeDeductionKind;
  base: Figure;
  byClass: ClassSum[];
  rows: BaseRow[];
  unknownRows: BaseRow[];
  hasPendingGrant: boolean;
  /** Of its expenses, those whose invoice stands in another record, too. */
  copied: BaseRow[];
  /** Why some of what it counts may be lost. */
  doubts: readonly string[];
  gaps: readonly BaseGap[];
}

/** Decided to be no part of any base, so that its project needs no column. */
export const isSettledOutside = ({ deductionKind, baseMinor }: BaseRow): boolean =>
  deductionKind === null && baseMinor === 0;

export function summarizeBase(
  kind: ArgeDeductionKind,
  all: readonly BaseRow[],
  allGaps: readonly BaseGap[] = [],
): BaseSummary {
  const unlinked = all.filter(({ deductionKind }) => deductionKind === null);
  const rows = all.filter(({ deductionKind }) => deductionKind === kind);
  const unknownRows = [...unlinked, ...rows.filter(({ baseMinor }) => baseMinor === null)];
  const hasPendingGrant = rows.some(({ pendingGrant }) => pendingGrant);
  const copied = rows.filter(({ baseMinor, copies }) => baseMinor !== 0 && copies.length);
  const doubts = [...new Set(rows.flatMap(({ doubt }) => doubt ?? []))];
  const gaps = allGaps.filter(({ deductionKind }) => deductionKind === kind);
  return {
    kind,
    base: baseFigure([...unlinked, ...rows], unknownRows, { hasPendingGrant, copied, doubts, gaps }),
    byClass: sumByClass(rows),
    rows,
    unknownRows,
    hasPendingGrant,
    copied,
    doubts,
    gaps,
  };
}

/** An invoice may be shared between projects; one that stands twice with its whole amount hardly is. */
const isTwice = ({ copies }: BaseRow): boolean => copies.some(({ sameAmount }) => sameAmount);

/** Why an expense is missing from the base. */
export const unknownBaseNote = ({ label, notes, deductionKind }: BaseRow): string =>
  deductionKind
    ? (notes[0] ?? `${label}: tutar hesaplanamadı.`)
    : `${label}: bir Ar-Ge projesine bağlı olmadığı için hangi indirim koluna gireceği belli değil.`;

const MOST_NAMES = 5;

/** A year's start leaves thousands of expenses unclassified: a sentence that names them all helps nobody. */
function fewNames(rows: readonly BaseRow[], gaps: readonly BaseGap[]): string[] {
  const names = rows.slice(0, MOST_NAMES).map(({ label }) => label);
  const more = rows.length - names.length;
  return [
    ...names,
    ...(more > 0 ? [`${formatInteger(more)} gider daha`] : []),
    ...gaps.map(({ name }) => name),
  ];
}

function baseFigure(
  parts: readonly BaseRow[],
  unknownRows: readonly BaseRow[],
  {
    hasPendingGrant,
    copied,
    doubts,
    gaps,
  }: Pick<BaseSummary, 'hasPendingGrant' | 'copied' | 'doubts' | 'gaps'>,
): Figure {
  const sources = parts.map(({ id, label }) => src('kayit', id, label, { table: 'destek_expenses' }));
  const [firstUnknown] = unknownRows;
  const lacking = fewNames(unknownRows, gaps);
  if (!parts.length && !gaps.length)
    return figure(0, sources, {
      unit: 'para',
      note: 'Bu kolda Ar-Ge harcaması kaydı yok; tutar gerçek sıfırdır.',
    });
  if (firstUnknown && unknownRows.length === parts.length)
    return missing(
      `İndirime esas harcama hesaplanamadı. ${unknownBaseNote(firstUnknown)}`,
      sources,
      lacking,
      'para',
    );
  const total = minorToDecimal(
    sumMinor(parts.map(({ deductionKind, baseMinor }) => (deductionKind ? baseMinor : null))),
  );
  if (lacking.length) return partial(total, sources, lacking, 'para');
  const doubt = hasPendingGrant
    ? 'Onaylanmamış hibe başvurusu olan harcama var; hibe tabandan düşülmediği için toplam tahmindir.'
    : copied.some(isTwice)
      ? `Aynı fatura aynı tutarla iki kayıtta; biri fazlaysa toplam düşer. ${TELL_PARTS_APART}.`
      : doubts[0];
  return doubt ? estimated(total, sources, doubt, 'para') : figure(total, sources, { unit: 'para' });
}

function sumByClass(rows: readonly BaseRow[]): ClassSum[] {
  const sums = new Map<ClassSum['classCode'], ClassSum>();
  for (const { classCode, baseMinor } of rows) {
    const label = classCode ? ARGE_IND_EXPENSE_CLASS_LABELS[classCode] : 'Sınıfı girilmemiş';
    const sum = sums.get(classCode) ?? { classCode, label, baseMinor: 0, rowCount: 0, unknownCount: 0 };
    sum.rowCount++;
    if (baseMinor === null) sum.unknownCount++;
    else sum.baseMinor += baseMinor;
    sums.set(classCode, sum);
  }
  return [...sums.values()];
}
