/*
 * Assesses whether a company profile meets the preconditions of its status. assessProfile() checks
 * the entered answers and, for one kind of profile, compares two of them with legal minimums read
 * from the parameter set for the given day. Findings go into one issue list, critical where a
 * condition fails and a warning where it is merely unconfirmed. The overall answer is derived from
 * the severities in that list, so a new check takes effect by adding an issue.
 */
import { HUNDRED } from '../../money/decimal.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatPercent, readDecimal } from '../../text/display.ts';
import { type ParameterReading, readLabeledParam } from '../arge/parameters.ts';
import { type GirisIssue, issuesOf } from '../girisim/issue.ts';
import { girisMissingParamNote } from '../girisim/parameters.ts';
import type { BasisKind, CertificateState, IhracAnswer, ProfileKind } from './values.ts';

export interface ProfileInput {
  kind: ProfileKind;
  label: string;
  eligibility: IhracAnswer;
  certificate: CertificateState;
  basisKind: BasisKind;
  basisRef: string | null;
  documentRef: string | null;
  countryCount: number | null;
  /**
   * A percentage as text, such as '79.5', whereas the legal minimum it is compared with is a
   * fraction, such as 0.8.
   */
  foreignRelatedRevenuePercent: string | null;
  capitalCompany: IhracAnswer;
  relatedNote: string | null;
}

/** No value is built in: users enter them from the law's own text. */
export const IHRAC_PROFILE_PARAMETERS = {
  countries: 'NITELIKLI_HIZMET_ASGARI_ULKE',
  foreignRevenue: 'NITELIKLI_HIZMET_YURTDISI_HASILAT_ORANI',
} as const;
const LABELS: Readonly<Record<string, string>> = {
  [IHRAC_PROFILE_PARAMETERS.countries]: 'Nitelikli hizmet merkezinde en az ülke sayısı',
  [IHRAC_PROFILE_PARAMETERS.foreignRevenue]: 'Nitelikli hizmet merkezinde yurt dışı ilişkili hasılat oranı',
};

export const IHRAC_PRECONDITIONS = ['saglaniyor', 'saglanmiyor', 'belirsiz'] as const;
export type Precondition = (typeof IHRAC_PRECONDITIONS)[number];
export const IHRAC_PRECONDITION_LABELS: Readonly<Record<Precondition, string>> = {
  saglaniyor: 'Ön koşullar sağlanıyor',
  saglanmiyor: 'Ön koşul eksik',
  belirsiz: 'Belirsiz',
};

export interface ProfileAssessment {
  precondition: Precondition;
  issues: GirisIssue[];
  params: ParameterReading[];
}

/** Names every condition that isn't met, and every one that nobody has confirmed. */
export function assessProfile(profile: ProfileInput, set: ParameterSet, today: string): ProfileAssessment {
  const { issues, add } = issuesOf(profile.label);
  const params: ParameterReading[] = [];
  // The severity carries the outcome: one issue from failed() makes the precondition unmet, while
  // issues from open() alone leave it undecided.
  const failed = (code: string, text: string) => add(code, 'kritik', text);
  const open = (code: string, text: string) => add(code, 'uyari', text);

  if (profile.eligibility === 'hayir') failed('uygun_degil', 'şirket bu statü için uygun bulunmamış.');
  if (profile.eligibility === 'dogrulanmali') open('uygunluk_acik', 'uygunluk doğrulanmamış.');
  if (profile.certificate === 'yok') failed('belge_yok', 'belge ya da kabul yazısı yok.');
  if (profile.certificate === 'basvuruldu')
    open('belge_bekleniyor', 'başvuru yapılmış; belge henüz verilmemiş.');
  // The number is asked for only once a document exists; the other certificate states have their
  // own issue above.
  if (profile.certificate === 'var' && !profile.documentRef)
    open('belge_no', 'belgenin numarası yazılmamış.');
  if (profile.basisKind === 'belirsiz' || !profile.basisRef)
    open('dayanak_yok', 'statünün dayanağı yazılmamış.');

  if (profile.kind === 'nitelikli_hizmet') {
    if (profile.capitalCompany === 'hayir') failed('sermaye_sirketi', 'şirket, sermaye şirketi değil.');
    if (profile.capitalCompany === 'dogrulanmali')
      open('sermaye_sirketi_acik', 'sermaye şirketi olduğu doğrulanmamış.');
    // Records the reading even when it has no value, so the caller can show which parameter is
    // lacking. The warning added here keeps the result from counting as met.
    const read = (code: string) => {
      const reading = readLabeledParam(set, code, today, LABELS);
      params.push(reading);
      if (!reading.value) open('parametre_yok', girisMissingParamNote(reading, today));
      return reading.value;
    };
    const countries = read(IHRAC_PROFILE_PARAMETERS.countries);
    // The minimum itself is enough: 3 countries pass a minimum of 3. Without the legal value the
    // comparison yields undefined and nothing fails here, since read() has already left the
    // condition open.
    if (profile.countryCount === null) open('ulke_yok', 'hizmet verilen ülke sayısı yazılmamış.');
    else if (countries?.greaterThan(profile.countryCount))
      failed('ulke_az', `${profile.countryCount} ülkeye hizmet veriliyor; en az ${countries} aranır.`);
    const share = read(IHRAC_PROFILE_PARAMETERS.foreignRevenue);
    // Brings the percentage to the scale of the parameter: '79.5' becomes 0.795, which fails
    // against 0.8, while exactly 80 would pass.
    const revenue = readDecimal(profile.foreignRelatedRevenuePercent)?.dividedBy(HUNDRED);
    if (!revenue) open('hasilat_yok', 'yurt dışı ilişkili şirketlerden hasılatın oranı yazılmamış.');
    else if (share?.greaterThan(revenue))
      failed(
        'hasilat_az',
        `yurt dışı ilişkili hasılat ${formatPercent(revenue)}; en az ${formatPercent(share)} aranır.`,
      );
  }
  // Failure is tested before doubt, so a profile with both is reported as not met; it counts as
  // met when neither severity occurs.
  const has = (severity: string) => issues.some((issue) => issue.severity === severity);
  return {
    precondition: has('kritik') ? 'saglanmiyor' : has('uyari') ? 'belirsiz' : 'saglaniyor',
    issues,
    params,
  };
}
