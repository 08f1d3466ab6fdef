// What a certificate may still use in one year, by the same rules as the reduced corporate tax itself.
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import { sifirAlti, topla } from '../../../vergi/hesap/arithmetic.ts';
import { type Lapse, lapseWarnings, lostIn } from '../../../vergi/tesvik/lapse.ts';
import {
  digerKazancaAcik,
  digerKazancSiniri,
  ESKI_BELGEDE_DIGER_KAZANC,
  kullanimKurallari,
  kullanimSuresi,
  sonrakiHarcama,
} from '../../../vergi/tesvik/limits.ts';
import { INCENTIVE_PARAMETER_CODES } from '../../../vergi/tesvik/parameter-codes.ts';
import { eksikRejimTarihi, type RejimGirdisi, rejimiTuret } from '../../../vergi/tesvik/regime.ts';
import { type IncentiveParameter, type IncentiveParameterSet, missingParameterNote } from '../parameters.ts';
import type { ContributionSource } from '../records.ts';
import { periodYear } from './periods.ts';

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
  /** Used before the program kept the ledger. */
  carriedUse: Decimal;
  rejim: RejimGirdisi;
  /** The year in which the reduced rate was first used, where the user has entered it. */
  firstPeriodYear: number | null;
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
  /** Unused contribution is lost at the end of the year. */
  lapses: boolean;
  /** For all of the year's uses from this source. */
  left: Decimal;
  /** Bounds other income only. */
  otherLeft: Decimal | undefined;
  warnings: string[];
}

export const usedIn = (uses: readonly LedgerUse[]): Decimal => topla(uses.map(({ used }) => used));

const blocked = (code: string, message: string): PlanBlock => ({ code, message });

const notInLedger = (code: string) =>
  blocked('parametre_eksik', missingParameterNote(code, 'katkı kullanımı hesabı'));

/** `pool` is the contribution that the certificate has earned; `uses` are all its active records. */
export function entitlementOf(
  certificate: LedgerCertificate,
  pool: Decimal,
  uses: readonly LedgerUse[],
  { year, source, investmentPeriod }: { year: number; source: ContributionSource; investmentPeriod: boolean },
  parameters: IncentiveParameterSet,
): Entitlement | PlanBlock {
  const { certificateNo, carriedUse, lapse } = certificate;
  const { corporateRate } = parameters;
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
  const rules = kullanimKurallari(read, yeniRejim, karar === '9903');
  if (!rules) return notInLedger(lacking ?? '');

  // Use from before the ledger began in a year that only the user knows.
  const firstUse = carriedUse.isZero()
    ? Math.min(year, ...uses.map(({ period }) => periodYear(period)))
    : null;
  const term = kullanimSuresi(year, certificate.firstPeriodYear ?? firstUse, carriedUse, rules.azamiDonem);
  if (term.risk === 'doldu')
    return blocked(
      'sure_doldu',
      `${certificateNo} belgesinde indirimli oranın uygulanabileceği ${term.azami} hesap dönemi doldu; kalan katkı kullanılamaz.`,
    );
  if (source === 'diger') {
    const refusal = otherIncomeRefusal(rules, investmentPeriod, term.sira);
    if (refusal) return refusal;
  }

  const isSame = (use: LedgerUse) => periodYear(use.period) === year && use.source === source;
  const others = uses.filter((use) => !isSame(use));
  const otherIncome = others.filter((use) => use.source === 'diger');
  const lost = yeniRejim ? lostIn(lapse) : ZERO;
  return {
    corporateRate,
    difference: corporateRate.value.times(certificate.discountRate),
    lost,
    lapses: yeniRejim,
    left: sifirAlti(pool.minus(carriedUse).minus(usedIn(others)).minus(lost)),
    otherLeft:
      source === 'diger'
        ? digerKazancSiniri(certificate.totalContribution ?? pool, rules, usedIn(otherIncome))
        : undefined,
    warnings: [
      ...notlar,
      ...(yeniRejim ? lapseWarnings(certificateNo, lapse) : []),
      ...sonrakiHarcama(certificateNo, certificate.laterSpending),
      ...(term.risk === 'yaklasiyor'
        ? [`${certificateNo} belgesinde kullanım süresinin bitmesine ${term.kalanDonem} dönem kaldı.`]
        : []),
      ...(term.risk === 'bilinmiyor'
        ? [
            `${certificateNo} belgesinde indirimli oranın ilk kullanıldığı yıl bilinmediği için süre sınırı denetlenemedi.`,
          ]
        : []),
    ],
  };
}

function otherIncomeRefusal(
  rules: Parameters<typeof digerKazancaAcik>[0],
  investmentPeriod: boolean,
  place: number | null,
): PlanBlock | null {
  if (rules.digerDonemi === null && !investmentPeriod)
    return blocked(
      'yatirim_donemi_degil',
      'Bu belgenin katkısı diğer faaliyet kazancında yalnız yatırım döneminde kullanılır. Yatırım sürüyorsa bunu işaretleyin.',
    );
  if (rules.digerOrani.isZero()) return blocked('diger_payi_bilinmiyor', ESKI_BELGEDE_DIGER_KAZANC);
  if (rules.digerDonemi !== null && place === null)
    return blocked(
      'ilk_yil_bilinmiyor',
      `Diğer faaliyet kazancında katkı yalnız ilk ${rules.digerDonemi} dönemde kullanılabilir; indirimli oranın ilk kullanıldığı yıl bilinmiyor. Belgenin indirimli vergi bilgilerinde bu yılı girin.`,
    );
  return digerKazancaAcik(rules, investmentPeriod, place)
    ? null
    : blocked(
        'diger_suresi_doldu',
        `Katkı, diğer faaliyet kazancında yalnız ilk ${rules.digerDonemi} dönemde kullanılabilir.`,
      );
}

export const isBlock = (found: Entitlement | PlanBlock): found is PlanBlock => 'message' in found;
