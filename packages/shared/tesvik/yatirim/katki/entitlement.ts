// What a certificate may still use in one year, by the same rules as the reduced corporate tax itself.
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import { formatTRY } from '../../../text/display.ts';
import { sifirAlti, topla } from '../../../vergi/hesap/arithmetic.ts';
import { ozelOran } from '../../../vergi/kurumlar/slices.ts';
import { KATKI_KODLARI } from '../../../vergi/parameter-codes.ts';
import { type EndOfUse, endedIn, otherIncomeSince } from '../../../vergi/tesvik/certificate-life.ts';
import { type Lapse, lapseWarnings, lostIn } from '../../../vergi/tesvik/lapse.ts';
import {
  digerKazancaAcik,
  digerKazancSiniri,
  digerSirasi,
  ESKI_BELGEDE_DIGER_KAZANC,
  FINANS_DISINDA,
  ilkYilBilinmiyor,
  type KazancDilimi,
  kullanimKurallari,
  kullanimSuresi,
  sonrakiHarcama,
} from '../../../vergi/tesvik/limits.ts';
import { INCENTIVE_PARAMETER_CODES } from '../../../vergi/tesvik/parameter-codes.ts';
import { eksikRejimTarihi, type RejimGirdisi, rejimiTuret } from '../../../vergi/tesvik/regime.ts';
import { DEGERLEMESIZ, type Degerleme, degerlenmis } from '../../../vergi/tesvik/revaluation.ts';
import { higherRateDoubt, type ManufacturingExtra } from '../belge/manufacturing.ts';
import { type IncentiveParameter, type IncentiveParameterSet, missingParameterNote } from '../parameters.ts';
import type { ContributionSource } from '../records.ts';
import { comparePeriods, periodYear } from './periods.ts';
import { apportionedNotes } from './terms.ts';

/** One active record of the contribution ledger. */
export interface LedgerUse {
  id: string;
  certificateId: string;
  certificateNo: string;
  period: string;
  source: ContributionSource;
  /** What the record adds to its year's earlier ones. */
  taxableBase: Decimal;
  used: Decimal;
  /** Why the certificate no longer gives it. */
  outdated?: string | undefined;
  /** The earnings that got the reduced rate; all that the use stands for where it isn't known. */
  reducedBase?: Decimal;
}

export interface LedgerCertificate {
  id: string;
  certificateNo: string;
  /** The share by which the certificate lowers the corporate rate. */
  discountRate: Decimal;
  pool: Figure;
  /** Of the whole investment; without an amount on the certificate, what is earned stands in. */
  totalContribution?: Decimal | null;
  /** Spent for the tax reduction after the period. */
  laterSpending?: Decimal;
  /** What earlier years left unused. */
  lapse?: Lapse;
  degerleme?: Degerleme;
  /** Why and from when on nothing of it may be used. */
  end?: EndOfUse | null;
  /** Why the earnings of the period may be another owner's in part. */
  transferred?: string | undefined;
  /** The investment ended on this day, in an earlier quarter of the year. */
  endedWithin?: string | null;
  /** What to heed where the term ran out before the investment was complete. */
  expired?: readonly string[];
  /** How its earnings are told apart from the others, where somebody has said. */
  incomeTracking?: string | undefined;
  /** Why the investment has no earnings of its own in the period. */
  idle?: string | null;
  /** What manufacturers' outlays earn beside the certificate's rate. */
  extra?: ManufacturingExtra | null;
  /** The share of the contribution that other income may use, as an old certificate has it. */
  otherIncomeShare?: string | null;
  /** A person's investment: the reduced rate applies to the income tax (KVK md. 32/A-9). */
  paysIncomeTax?: boolean;
  /** By its activity code a bank, an insurer or the like, which gets no reduced rate. */
  inFinance?: boolean;
  /** Used before the program kept the ledger, and what of it only other income can have used. */
  carriedUse: Decimal;
  carriedOther?: Decimal;
  rejim: RejimGirdisi;
  /** The year in which the right could first be used, where it is known. */
  firstPeriodYear: number | null;
  /** The year before which nobody can have had the right. */
  earliestYear?: number;
}

export interface PlanBlock {
  code: string;
  message: string;
}

export interface Entitlement {
  corporateRate: IncentiveParameter;
  /** The corporate rate less the reduced one. */
  difference: Decimal;
  /** What earlier years left unused; gone under the new regime. */
  lost: Decimal;
  /** What revaluation has added since the investment's completion, and how this year did. */
  raised: Decimal;
  raise: string | null;
  /** Unused contribution is lost at the end of the year. */
  lapses: boolean;
  /** For all of the year's uses from this source. */
  left: Decimal;
  /** Bounds other income only. */
  otherLeft: Decimal | undefined;
  /** Why the tax may be lower, while some contribution is left for the higher rate. */
  higherRate: string | null;
  /** Nothing speaks against what is used, beside the rates. */
  isSure: boolean;
  warnings: string[];
}

export const GELIR_VERGISI_NOTU =
  'İşletme sahibi gelir vergisi öder: indirimli oran gelir vergisi tarifesine uygulanır (KVK md. 32/A-9). Tutarlar kurumlar vergisi oranıyla bulundu, tarife kullanılmadı; deftere yazmadan önce yıllık beyannamenizdeki oranla hesaplayın.';

const FINANS_NOTU = `${FINANS_DISINDA}. Şirketin faaliyet kodu bu sektörü gösteriyor; kod doğruysa deftere kullanım yazmayın.`;

export const usedIn = (uses: readonly LedgerUse[]): Decimal => topla(uses.map(({ used }) => used));

const blocked = (code: string, message: string): PlanBlock => ({ code, message });

const notInLedger = (code: string) =>
  blocked('parametre_eksik', missingParameterNote(code, 'katkı kullanımı hesabı'));

/** Of earnings, those from production and exports, which have rates of their own (KVK md. 32/7 and 8). */
export interface SpecialEarnings {
  uretim: Decimal | null;
  ihracat: Decimal | null;
}

export const NO_SPECIAL_EARNINGS: SpecialEarnings = { uretim: null, ihracat: null };

/** What the reduced rate saves of a base, by the rates of its earnings; the lowest come first. */
export function savingsOf(
  base: Decimal,
  special: SpecialEarnings,
  { corporateRate, difference }: Pick<Entitlement, 'corporateRate' | 'difference'>,
  parameters: IncentiveParameterSet,
): KazancDilimi[] | PlanBlock {
  const parts = (['uretim', 'ihracat'] as const).flatMap((kazanc) => {
    const tutar = special[kazanc];
    return tutar?.greaterThan(0) ? { kazanc, tutar } : [];
  });
  const general = base.minus(topla(parts.map(({ tutar }) => tutar)));
  if (general.isNegative())
    return blocked(
      'dagilim_asildi',
      `Üretim ve ihracat kazancı, içinde oldukları matrahı (${formatTRY(base)}) aşamaz.`,
    );
  const hasProductionRate = parameters.find(KATKI_KODLARI.uretimOrani) !== null;
  const slices: KazancDilimi[] = [{ tutar: general, fark: difference }];
  for (const { kazanc, tutar } of parts) {
    const { kod, puan } = ozelOran(kazanc, hasProductionRate);
    const value = parameters.find(kod)?.value;
    if (!value) return notInLedger(kod);
    const rate = puan ? corporateRate.value.minus(value) : value;
    slices.push({ tutar, fark: difference.times(rate).dividedBy(corporateRate.value) });
  }
  return slices.sort((a, b) => a.fark.comparedTo(b.fark));
}

export const GENEL_ORAN_NOTU =
  'Matrahın tamamı genel orana tabi sayıldı. İçinde üretim ya da ihracat kazancı varsa payını yazın: oranı düşük olan kazanç daha az katkı kullandırır (KVK md. 32/7 ve 8).';

/** The rate that is left of the earnings' own one; of mixed earnings, on average. */
export function reducedRateOf(
  { corporateRate, difference }: Pick<Entitlement, 'corporateRate' | 'difference'>,
  slices: readonly KazancDilimi[],
  { discountRate }: Pick<LedgerCertificate, 'discountRate'>,
): Decimal {
  if (discountRate.isZero()) return corporateRate.value;
  const base = topla(slices.map(({ tutar }) => tutar));
  // Recorded uses are whole kuruş.
  const saved = base.greaterThan(0)
    ? topla(slices.map(({ tutar, fark }) => tutar.times(fark)))
        .dividedBy(base)
        .toDecimalPlaces(5)
    : difference;
  return saved.dividedBy(discountRate).minus(saved);
}

/** Why nothing new may be used in a year. What is recorded stays. */
export function endedUse(
  { certificateNo, end: known }: Pick<LedgerCertificate, 'certificateNo' | 'end'>,
  year: number,
): PlanBlock | null {
  const end = endedIn(known, year);
  return end ? blocked(end.code, `${certificateNo}: ${end.message}`) : null;
}

/** `pool` is the contribution that the certificate has earned; `uses` are all its active records. */
export function entitlementOf(
  certificate: LedgerCertificate,
  pool: Decimal,
  uses: readonly LedgerUse[],
  {
    period,
    source,
    investmentPeriod,
  }: { period: string; source: ContributionSource; investmentPeriod: boolean },
  parameters: IncentiveParameterSet,
): Entitlement | PlanBlock {
  const { certificateNo, carriedUse, lapse, degerleme = DEGERLEMESIZ } = certificate;
  const { corporateRate } = parameters;
  const year = periodYear(period);
  if (!corporateRate) return notInLedger(INCENTIVE_PARAMETER_CODES.corporateRate);

  const { yeniRejim, karar, notlar } = rejimiTuret(certificate.rejim);
  if (yeniRejim === null)
    return blocked(
      'belge_tarihi_eksik',
      `${certificateNo} belgesinin hangi kurallara bağlı olduğu belirlenemedi: ${eksikRejimTarihi(certificate.rejim)} Tarihi Teşvik Belgeleri ve DİİB ekranında girin.`,
    );
  let lacking: string | undefined;
  const read = (code: string) => {
    const found = parameters.find(code)?.value;
    if (!found) lacking ??= code;
    return found;
  };
  const rules = kullanimKurallari(read, yeniRejim, karar === '9903', certificate.otherIncomeShare);
  if (!rules) return notInLedger(lacking ?? '');

  // Use from before the ledger began in a year that only the user knows.
  const firstUse = carriedUse.isZero()
    ? Math.min(year, ...uses.map(({ period }) => periodYear(period)))
    : null;
  const { firstPeriodYear, earliestYear } = certificate;
  const term = kullanimSuresi(year, firstPeriodYear ?? firstUse, carriedUse, rules.azamiDonem, earliestYear);
  if (term.risk === 'doldu')
    return blocked(
      'sure_doldu',
      `${certificateNo} belgesinde indirimli oranın uygulanabileceği ${term.azami} hesap dönemi doldu; kalan katkı kullanılamaz.`,
    );
  if (source === 'yatirim' && certificate.idle)
    return blocked('isletmede_degil', `${certificateNo}: ${certificate.idle}`);
  if (source === 'diger') {
    const place = digerSirasi(rules, term.sira, year, earliestYear);
    const refusal = otherIncomeRefusal(rules, investmentPeriod, degerleme.tamamlandi, place);
    if (refusal) return refusal;
  }

  const isSame = (use: LedgerUse) => periodYear(use.period) === year && use.source === source;
  // What later periods have used came out of what was left to them.
  const others = uses.filter((use) => !isSame(use) && comparePeriods(use.period, period) <= 0);
  const otherIncome = others.filter((use) => use.source === 'diger');
  const lost = yeniRejim ? lostIn(lapse) : ZERO;
  const usedBefore = usedIn(uses.filter((use) => periodYear(use.period) < year));
  const opening = pool.plus(degerleme.onceki).minus(carriedUse).minus(usedBefore).minus(lost);
  const { artis, adim, notlar: raiseNotes } = degerlenmis(opening, degerleme, year);
  const raised = degerleme.onceki.plus(artis);
  const higherRate = higherRateDoubt(
    certificate.extra,
    certificate.discountRate,
    carriedUse.plus(usedBefore),
  );
  return {
    corporateRate,
    difference: corporateRate.value.times(certificate.discountRate),
    lost,
    raised,
    raise: adim,
    lapses: yeniRejim,
    left: sifirAlti(pool.plus(raised).minus(carriedUse).minus(usedIn(others)).minus(lost)),
    otherLeft:
      source === 'diger'
        ? digerKazancSiniri(
            certificate.totalContribution ?? pool,
            rules,
            usedIn(otherIncome).plus(certificate.carriedOther ?? 0),
          )
        : undefined,
    higherRate: higherRate && `${certificateNo}: ${higherRate}`,
    isSure:
      certificate.pool.status === 'kesin' &&
      !certificate.transferred &&
      !certificate.paysIncomeTax &&
      !certificate.inFinance,
    warnings: [
      ...notlar,
      ...(certificate.transferred ? [`${certificateNo}: ${certificate.transferred}`] : []),
      ...(source === 'diger' && rules.digerDonemi === null && certificate.endedWithin
        ? [`${certificateNo}: ${otherIncomeSince(certificate.endedWithin)}`]
        : []),
      ...(certificate.expired ?? []),
      ...(source === 'yatirim' ? apportionedNotes(certificateNo, certificate.incomeTracking) : []),
      ...(certificate.paysIncomeTax ? [GELIR_VERGISI_NOTU] : []),
      ...(certificate.inFinance ? [FINANS_NOTU] : []),
      ...raiseNotes.map((note) => `${certificateNo}: ${note}`),
      ...(yeniRejim ? lapseWarnings(certificateNo, lapse) : []),
      ...sonrakiHarcama(certificateNo, certificate.laterSpending),
      ...(term.risk === 'yaklasiyor'
        ? [`${certificateNo} belgesinde kullanım süresinin bitmesine ${term.kalanDonem} dönem kaldı.`]
        : []),
      ...(term.risk === 'bilinmiyor'
        ? [
            `${certificateNo} belgesinde indirim hakkının kullanılabileceği ilk yıl bilinmediği için süre sınırı denetlenemedi.`,
          ]
        : []),
    ],
  };
}

function otherIncomeRefusal(
  rules: Parameters<typeof digerKazancaAcik>[0],
  investmentPeriod: boolean,
  isCompleted: boolean,
  place: number | null,
): PlanBlock | null {
  if (rules.digerDonemi === null && (isCompleted || !investmentPeriod))
    return blocked(
      'yatirim_donemi_degil',
      `Bu belgenin katkısı diğer faaliyet kazancında yalnız yatırım döneminde kullanılır. ${isCompleted ? 'Yatırım önceki bir yılda tamamlandı.' : 'Yatırım sürüyorsa bunu işaretleyin.'}`,
    );
  if (rules.digerOrani.isZero()) return blocked('diger_payi_bilinmiyor', ESKI_BELGEDE_DIGER_KAZANC);
  if (rules.digerDonemi !== null && place === null)
    return blocked('ilk_yil_bilinmiyor', ilkYilBilinmiyor(rules));
  return digerKazancaAcik(rules, investmentPeriod, place)
    ? null
    : blocked(
        'diger_suresi_doldu',
        `Katkı, diğer faaliyet kazancında yalnız ilk ${rules.digerDonemi} dönemde kullanılabilir.`,
      );
}

export const isBlock = <Found extends object>(found: Found | PlanBlock): found is PlanBlock =>
  'message' in found;
