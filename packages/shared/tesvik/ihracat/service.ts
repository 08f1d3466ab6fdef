/*
 * Decides for each service sold abroad whether its earnings count, and turns the rows that do into
 * the year's deduction. decideRow() settles the conditions first, then the earnings and their
 * transfer. serviceDeduction() expects rows that already carry such a decision, sums the fitting
 * ones, applies the rate, caps the result at the company's earnings and has the tax effect
 * computed from two tax runs. serviceIssues() and invoiceIssues() word what the user should look
 * into and change no amount.
 */
import { Decimal, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { decimalToMinor, minorToDecimal } from '../../money/minor.ts';
import { lawDayOf } from '../../parametre/tax-year.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatPercent, formatTRY } from '../../text/display.ts';
import type { ParameterReading } from '../arge/parameters.ts';
import { type GirisIssue, issuesOf } from '../girisim/issue.ts';
import { girisMissingParamNote, legalFigure, readGirisParam } from '../girisim/parameters.ts';
import { run, savedTax } from '../girisim/tax-run.ts';
import type { RevenueUse } from '../revenue-use.ts';
import type { BenefitPlace, IhracAnswer, KdvState, ServiceDecision, ServiceKind } from './values.ts';

export interface ServiceInput {
  id: string;
  label: string;
  taxYear: number;
  serviceKind: ServiceKind;
  scopeDecision: IhracAnswer;
  foreignCustomer: IhracAnswer;
  benefitPlace: BenefitPlace;
  invoiceToForeign: IhracAnswer;
  /**
   * Null means not yet established, zero that nothing was left, and a negative amount a loss.
   * decideRow() treats the three differently.
   */
  earningMinor: number | null;
  earningBasis: string | null;
  transferredMinor: number | null;
  transferredOn: string | null;
  /**
   * Compared as text with the other dates, which works because year, month and day stand in that
   * order.
   */
  transferDeadline: string | null;
  /**
   * Leads to an information issue at most; the decision on the row does not depend on it.
   */
  kdvState: KdvState;
}

/** With what the other incentives say of its invoice and its project. */
export type JudgedService = ServiceInput & { uses?: readonly RevenueUse[] };

export interface RowDecision {
  decision: ServiceDecision;
  reasons: string[];
}

/** In the order of the law's conditions: what fails each, and what leaves it open. */
function conditionsOf(row: JudgedService): { failed: boolean; open: boolean; reasons: string[] } {
  const { scopeDecision, foreignCustomer, benefitPlace, invoiceToForeign, uses = [] } = row;
  // Each entry holds the message itself or false, so the text doubles as the flag and must not be
  // empty. What other incentives say of the row is appended last and follows the same pattern.
  const conditions = [
    {
      failed: scopeDecision === 'hayir' && 'Hizmet, kanundaki sayılı hizmetler arasında değil.',
      open:
        scopeDecision === 'dogrulanmali' &&
        'Hizmetin kanundaki sayılı hizmetlerden biri olduğu doğrulanmadı.',
    },
    {
      failed:
        foreignCustomer === 'hayir' &&
        "Müşteri, Türkiye'de yerleşmiş olmayan (işyeri, kanuni ve iş merkezi yurt dışında) kişi değil.",
      open: foreignCustomer === 'dogrulanmali' && 'Müşterinin yerleşik olmadığı doğrulanmadı.',
    },
    {
      failed:
        benefitPlace === 'yurt_ici' &&
        'Hizmetten yurt içinde de yararlanılıyor; kanun münhasıran yurt dışında yararlanmayı arar.',
      open: benefitPlace === 'belirsiz' && 'Hizmetten yararlanma yeri belirsiz.',
    },
    {
      failed:
        invoiceToForeign === 'hayir' &&
        'Fatura ya da benzeri belge yurt dışındaki müşteri adına düzenlenmemiş.',
      open:
        invoiceToForeign === 'dogrulanmali' &&
        'Belgenin yurt dışındaki müşteri adına düzenlendiği doğrulanmadı.',
    },
    ...uses.map(({ state, reason }) => ({
      failed: state === 'sayiliyor' && reason,
      open: state === 'belirsiz' && reason,
    })),
  ];
  // A failed condition contributes its failure text and an open one its doubt, in the order of the
  // list; one that is met yields an empty array, which flatMap drops. The reasons can therefore
  // mix both kinds, such as an unverified scope followed by a customer who does not qualify.
  return {
    failed: conditions.some(({ failed }) => failed),
    open: conditions.some(({ failed, open }) => !failed && open),
    reasons: conditions.flatMap(({ failed, open }) => failed || open || []),
  };
}

export function decideRow(row: JudgedService, today: string): RowDecision {
  const { earningMinor, transferredMinor, transferredOn, transferDeadline } = row;
  const { failed, open, reasons } = conditionsOf(row);
  // Puts the reason of the deciding step after those of the conditions, so the last entry belongs
  // to the step that ended the assessment.
  const decide = (decision: ServiceDecision, reason?: string): RowDecision => ({
    decision,
    reasons: reason ? [...reasons, reason] : reasons,
  });
  // Comes first because neither an amount nor a transfer can bring back a row that fails a
  // condition.
  if (failed) return decide('kapsam_disi');
  // Stands before the test for open conditions so that both gaps are named: an unverified customer
  // together with unknown earnings gives two reasons. In the reverse order the second would be
  // lost.
  if (earningMinor === null) return decide('dogrulanmali', 'Kazanç tespiti yapılmamış.');
  if (open) return decide('dogrulanmali');
  // A loss counts as fitting although nothing was transferred, because serviceDeduction() must
  // subtract it from the year's other earnings.
  if (earningMinor < 0)
    return decide('uygun', 'Hizmet zarar etmiş; getirilecek kazanç yok, zarar yılın kazancından düşülür.');
  if (earningMinor === 0) return decide('uygun', 'Hizmetten kazanç kalmamış; getirilecek tutar yok.');
  // Needs a date as well as the amount; a transfer above the earnings is also whole.
  const isWhole = transferredMinor !== null && transferredMinor >= earningMinor && transferredOn !== null;
  // No return is due before its year is over.
  const isInTime = transferDeadline
    ? (transferredOn ?? '') <= transferDeadline
    : Number(transferredOn?.slice(0, 'YYYY'.length)) <= row.taxYear;
  if (isWhole && isInTime)
    return decide('uygun', "Kazancın tamamı beyan tarihine kadar Türkiye'ye transfer edilmiş.");
  // A whole transfer within the tax year was accepted above even without a deadline. What gets
  // here is incomplete or dated after that year, for instance April 2026 for 2025, and cannot be
  // judged without the date.
  if (!transferDeadline)
    return decide(
      'dogrulanmali',
      'Beyannamenin verilmesi gereken tarih yazılmadığı için transfer koşulu değerlendirilemedi.',
    );
  // Whole but late is final, whatever today's date is.
  if (isWhole)
    return decide('transfer_eksik', 'Transfer, beyannamenin verilmesi gereken tarihten sonra yapılmış.');
  // The deadline day still belongs to the waiting period; the row counts as lacking from the day
  // after.
  if (today <= transferDeadline)
    return decide(
      'transfer_bekliyor',
      "Transfer tamamlanmadı; beyan tarihine kadar tamamı Türkiye'ye getirilmelidir.",
    );
  // A partial transfer gets the same decision as none at all; only the wording differs. With 40.00
  // of 100.00 transferred, the row adds nothing to the total.
  return decide(
    'transfer_eksik',
    (transferredMinor ?? 0) > 0
      ? 'Kazancın yalnız bir kısmı transfer edilmiş; kanun tamamının transferini arar, kısmi transferin sonucu metinde açık olmadığından satır toplama alınmadı.'
      : "Kazanç beyan tarihine kadar Türkiye'ye transfer edilmemiş.",
  );
}

export function serviceIssues(row: ServiceInput, { decision, reasons }: RowDecision): GirisIssue[] {
  const { issues, add } = issuesOf(row.label);
  // The transfer decisions are reached only when no condition failed or stayed open, so this is
  // the reason given by the transfer step.
  const reason = reasons.at(-1) ?? '';
  // Joins the reasons, since several conditions may be unverified at once and each needs its own
  // answer.
  if (decision === 'dogrulanmali') add('dogrulanmali', 'uyari', reasons.join(' '));
  if (decision === 'transfer_bekliyor') add('transfer_bekliyor', 'uyari', reason);
  if (decision === 'transfer_eksik') add('transfer_eksik', 'kritik', reason);
  if (decision === 'kapsam_disi') add('kapsam_disi', 'bilgi', reasons.join(' '));
  if (row.earningMinor !== null && !row.earningBasis)
    add('kazanc_dayanagi', 'uyari', 'kazancın nasıl tespit edildiği yazılmamış.');
  if (row.kdvState === 'degerlendirilmedi')
    add(
      'kdv_durumu',
      'bilgi',
      'KDV istisnası ve iadesi değerlendirilmemiş; koşulları bu indirimden ayrıdır.',
    );
  return issues;
}

/** Whether money must still come home: also where something else is left to be verified meanwhile. */
export const awaitsTransfer = (
  { earningMinor, transferredMinor }: ServiceInput,
  { decision }: Pick<RowDecision, 'decision'>,
): boolean => UNDECIDED.includes(decision) && (earningMinor ?? 0) > Math.max(transferredMinor ?? 0, 0);

/** What a row's invoice tells beside the law's conditions; no amount changes by it. */
export function invoiceIssues(
  { label, earningMinor }: Pick<ServiceInput, 'label' | 'earningMinor'>,
  invoicedMinor: number | null,
  copies: readonly { label: string; taxYear: number }[],
): GirisIssue[] {
  const { issues, add } = issuesOf(label);
  if (copies.length)
    add(
      'mukerrer_fatura',
      'uyari',
      `aynı fatura şurada da kayıtlı: ${copies.map((copy) => `${copy.label} (${copy.taxYear})`).join(', ')}. Bölünmüş bir fatura değilse kayıtlardan birini arşive alın; kazancı yalnız bir kez indirilir.`,
    );
  // Needs both amounts, and equality is accepted: a service may have earned its whole invoice.
  if (earningMinor !== null && invoicedMinor !== null && earningMinor > invoicedMinor)
    add(
      'kazanc_faturayi_asiyor',
      'uyari',
      `kazanç (${formatTRY(minorToDecimal(earningMinor))}), faturanın tutarını (${formatTRY(minorToDecimal(invoicedMinor))}) aşıyor; kazancı kontrol edin.`,
    );
  return issues;
}

export interface ServiceDeduction {
  /** What the year's rows that meet every condition earned. */
  earnings: Figure;
  deduction: Figure;
  /** None without the company's earnings. */
  taxEffect: Figure | null;
  steps: string[];
  params: ParameterReading[];
}

interface DeductionInput {
  /** The calendar year in which the fiscal year began. */
  year: number;
  rows: readonly (Pick<ServiceInput, 'earningMinor'> & Pick<RowDecision, 'decision'>)[];
  /** Before the deduction; none when unknown. */
  corporateEarningsMinor: number | null;
}

/** These may still come to count. */
const UNDECIDED: readonly ServiceDecision[] = ['dogrulanmali', 'transfer_bekliyor'];

export function serviceDeduction(
  { year, rows, corporateEarningsMinor }: DeductionInput,
  set: ParameterSet,
): ServiceDeduction {
  // Depends on the year alone, so the rate is that of the deduction's own year and not of the day
  // on which someone opens the page.
  const day = lawDayOf(year);
  // Rows that are out of scope or missed their transfer are settled: they are neither summed here
  // nor counted as undecided below.
  const fitting = rows.filter(({ decision }) => decision === 'uygun');
  const undecided = rows.filter(({ decision }) => UNDECIDED.includes(decision)).length;
  // Adds in minor units, losses included: 1,000.05 and -300.00 give 700.05.
  const total = minorToDecimal(fitting.reduce((sum, { earningMinor }) => sum + (earningMinor ?? 0), 0));
  // Spread last into the figures below, so its partial status replaces theirs. With no undecided
  // rows it is empty and leaves them as they are.
  const open = undecided
    ? ({
        status: 'kismi',
        missing: ['karara bağlanmamış satırlar'],
        note: `${undecided} satır doğrulanmadığı ya da kazancı Türkiye'ye gelmediği için toplama alınmadı.`,
      } as const)
    : {};
  // May be negative in a year of losses; the zero floor is applied to the deduction, not here.
  const earnings = { ...figure(total, [], { unit: 'para' }), ...open };
  const rate = readGirisParam(set, 'serviceExport', day);
  const result = { earnings, taxEffect: null, params: [rate] };
  // The earnings do not depend on the rate, so they are still returned while the deduction is
  // reported as missing.
  if (!rate.value)
    return {
      ...result,
      deduction: missing(girisMissingParamNote(rate, day), [rate.source], [rate.code], 'para'),
      steps: [],
    };

  // The floor comes before the rate, so a year of losses gives a deduction of zero and not a
  // negative one. The trip through minor units fixes the amount to be shown and used: 700.05 at 80
  // % is 560.04.
  const share = minorToDecimal(decimalToMinor(Decimal.max(total, ZERO).times(rate.value)));
  // Null means the company's earnings are unknown and no cap applies. A loss becomes a cap of
  // zero, which is a Decimal object and so still passes the truth tests below.
  const limit =
    corporateEarningsMinor === null ? null : Decimal.max(minorToDecimal(corporateEarningsMinor), ZERO);
  // With a share of 800 and company earnings of 123, the deduction is 123.
  const amount = limit ? Decimal.min(share, limit) : share;
  const steps = [
    `Koşulları sağlayan ${fitting.length} satırın kazancı: ${formatTRY(total)}.`,
    `İndirim: ${formatTRY(Decimal.max(total, ZERO))} × ${formatPercent(rate.value)} = ${formatTRY(share)}.`,
    limit
      ? `İndirim, kurum kazancını (${formatTRY(limit)}) aşamaz: ${formatTRY(amount)}.`
      : 'Kurum kazancı yazılmadığı için kazanç sınırı uygulanmadı.',
  ];
  // The tax runs receive the capped amount, so the effect matches the deduction shown. Their book
  // profit is the company's earnings before the deduction; without that figure there is no base to
  // tax, and the effect stays null.
  return {
    ...result,
    deduction: { ...legalFigure(amount, [rate]), ...open },
    taxEffect:
      corporateEarningsMinor === null
        ? null
        : {
            ...savedTax(
              run(
                {
                  year,
                  bookProfitMinor: corporateEarningsMinor,
                  deductionMinor: decimalToMinor(amount),
                  set,
                },
                'HIZMET_IHRACATI',
              ),
              [rate],
            ),
            ...open,
          },
    steps,
  };
}
