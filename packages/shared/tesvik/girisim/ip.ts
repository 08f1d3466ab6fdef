/*
 * Judges intellectual property rights and the income they bring, and works out how much of that
 * income is exempt from tax. An income first passes through a list of conditions, which sorts the
 * reasons against it into failed and open ones; a sum is calculated only when both lists are
 * empty. Separate functions turn the state of a right, its tasks and its assessed incomes into
 * issues for the user. The issues on incomes expect decisions and exemptions that were worked out
 * beforehand. Nothing is stored here, and today's date comes in as an argument where it is needed.
 */
import { localDateIso } from '../../dates/iso-date.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { decimalToMinor, minorToDecimal } from '../../money/minor.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatDate, formatDateTR } from '../../text/dates.ts';
import { formatPercent, formatTRY } from '../../text/display.ts';
import type { ParameterReading } from '../arge/parameters.ts';
import type { RevenueUse } from '../revenue-use.ts';
import {
  GIRIS_IP_EXEMPTION_TYPES,
  GIRIS_IP_SUPPORT_LABELS,
  GIRIS_IP_TYPE_LABELS,
  type IpDecision,
  type IpHolder,
  type IpIncomeKind,
  type IpStage,
  type IpSupport,
  type IpType,
  type TriState,
} from './ip-values.ts';
import { type GirisIssue, issuesOf } from './issue.ts';
import {
  GIRIS_YAKLASAN_GUN,
  girisDayDiff,
  girisMissingParamNote,
  legalFigure,
  readGirisParam,
} from './parameters.ts';

/**
 * Dates are ISO text (year, month, day), which is why they can be compared with < and > directly.
 * Null stands for a date that nobody entered, never for one that doesn't apply.
 */
export interface IpAssetInput {
  id: string;
  title: string;
  ipType: IpType;
  stage: IpStage;
  holder: IpHolder;
  applicationOn: string | null;
  registeredOn: string | null;
  /**
   * The last day of protection, still included: income of that day can be exempt.
   */
  protectionEndsOn: string | null;
  argeInTurkey: TriState;
  supportState: IpSupport;
  /**
   * Counts for an income only when that income has no zoneUse.
   */
  tgbOverlap: TriState;
  /** When somebody last wrote it; a time stamp. */
  updatedAt?: string;
}

/** An unpaid yearly fee ends a right before its term: then the day on which it did isn't the one that was entered. */
const endedEarly = ({ stage, protectionEndsOn, updatedAt }: IpAssetInput): boolean =>
  stage === 'sona_erdi' &&
  Boolean(updatedAt && protectionEndsOn && protectionEndsOn > localDateIso(new Date(updatedAt)));

/**
 * Gives issues their subject, for example 'Motor (Patent)'.
 */
const subjectOf = ({ title, ipType }: IpAssetInput) => `${title} (${GIRIS_IP_TYPE_LABELS[ipType]})`;

export const assessIpSupport = ({ supportState }: IpAssetInput): { state: IpSupport; text: string } => ({
  state: supportState,
  text: `${GIRIS_IP_SUPPORT_LABELS[supportState]}. Destek almış olmak ya da almamış olmak, bu buluştan elde edilen gelirin kurumlar vergisi istisnasına girip girmediğini belirlemez; istisna ayrı bir testtir.`,
});

/**
 * Looks at the right itself and not at its income, so nothing here changes a decision on the
 * exemption. Several issues may apply at once, and they come out in the order of the checks.
 */
export function assessIpAsset(asset: IpAssetInput, today: string): GirisIssue[] {
  const { issues, add } = issuesOf(subjectOf(asset));
  const { stage, protectionEndsOn, argeInTurkey } = asset;
  const mayBeExempt = GIRIS_IP_EXEMPTION_TYPES.includes(asset.ipType);
  if (!mayBeExempt)
    add(
      'istisna_turu_disi',
      'bilgi',
      'marka ve tasarım tescili ile diğer fikrî haklar patent / faydalı model kazanç istisnası kapsamında değildir.',
    );
  if (stage === 'basvuruldu')
    add(
      'basvuru_belge_degil',
      'bilgi',
      'başvuru yapılmış ama belge verilmemiş; başvuru tescil demek değildir.',
    );
  // Registration date, term and research link matter only for a registered right. A draft with an
  // old end date stays silent.
  if (stage === 'tescilli') {
    if (!asset.registeredOn)
      add('tescil_tarihi', 'kritik', 'tescilli görünüyor ama belge (tescil) tarihi yazılmamış.');
    // A missing date passes through as null. The type checks below are needed because 0 is a valid
    // answer, the last day of protection, and must still warn.
    const days = protectionEndsOn && girisDayDiff(today, protectionEndsOn);
    if (typeof days === 'number' && days < 0)
      add(
        'koruma_bitti',
        'kritik',
        `koruma süresi ${formatDate(protectionEndsOn)} tarihinde sona ermiş görünüyor; istisna koruma süresini aşamaz.`,
      );
    if (typeof days === 'number' && days >= 0 && days <= GIRIS_YAKLASAN_GUN)
      add('koruma_bitiyor', 'uyari', `koruma süresi ${days} gün içinde doluyor.`);
    // Skipped for types that can't be exempt, for which the first issue has already said all that
    // matters.
    if (mayBeExempt && argeInTurkey !== 'evet')
      add(
        'arge_bagi',
        'uyari',
        `buluşun Türkiye'de gerçekleştirilen Ar-Ge, yenilik ya da yazılım faaliyetinin sonucu olduğu ${argeInTurkey === 'hayir' ? 'olumsuz' : 'belirsiz'} yazılmış; istisna bu bağa dayanır.`,
      );
  }
  if (asset.tgbOverlap === 'evet')
    add(
      'tgb_cakisma',
      'uyari',
      'aynı gelirin 4691 Teknokent istisnasına da konu olduğu işaretlenmiş. KVK md. 5/B-6 ikisinden birlikte yararlanmayı yasaklar; ikisi birlikte hesaplanmaz.',
    );
  return issues;
}

export interface IpTaskInput {
  title: string;
  dueOn: string | null;
  done: boolean;
}

/**
 * Reports overdue tasks as critical and near ones as warnings. Tasks that are done or have no due
 * date are passed over, as are those further off than GIRIS_YAKLASAN_GUN days.
 */
export function ipTaskIssues(
  asset: IpAssetInput,
  tasks: readonly IpTaskInput[],
  today: string,
): GirisIssue[] {
  const { issues, add } = issuesOf(subjectOf(asset));
  for (const { title, dueOn, done } of tasks) {
    const days = dueOn && !done ? girisDayDiff(today, dueOn) : null;
    // Compares with null because a task due today has 0 days left and must not be skipped.
    if (days === null) continue;
    if (days < 0)
      add('gorev_gecikti', 'kritik', `"${title}" görevinin son tarihi ${formatDateTR(dueOn ?? '')} idi.`);
    else if (days <= GIRIS_YAKLASAN_GUN)
      add('gorev_yaklasti', 'uyari', `"${title}" görevi için ${days} gün kaldı.`);
  }
  return issues;
}

export interface IpIncomeInput {
  incomeOn: string;
  kind: IpIncomeKind;
  /**
   * Also the upper limit for the attributed part.
   */
  amountMinor: number;
  /**
   * Null is unknown and leaves the exemption missing; 0 is an entered amount and gives an
   * exemption of 0.
   */
  attributedMinor: number | null;
  attributionBasis: string | null;
  /** What other records say of the same invoice; they decide, whatever was answered. */
  zoneUse?: RevenueUse | null;
  /** The day on which the right itself was first sold; none while it wasn't. */
  soldOn?: string | null;
}

/** Only its owner's income is exempt. What the sale itself brings, and damages for earlier days, may come after it. */
const earnedAfterSale = ({ holder }: IpAssetInput, { incomeOn, kind, soldOn }: IpIncomeInput) =>
  holder === 'sirket' && soldOn && incomeOn > soldOn && kind !== 'devir' && kind !== 'tazminat'
    ? `Hak ${formatDateTR(soldOn)} tarihinde devredilmiş. Sonraki gelir, şirket hakkı tekel niteliğinde lisansla kullanıyorsa ya da hakta payı kaldıysa istisnaya girer; hak sahibini buna göre seçin.`
    : null;

/**
 * The decision and the sum are separate: an income may be within the exemption while its sum is
 * still missing.
 */
export interface IpIncomeAssessment {
  decision: IpDecision;
  reasons: string[];
  /** In lira. */
  exemption: Figure;
  /**
   * The legal parameters that were read; empty when the conditions had already settled the matter.
   */
  params: readonly ParameterReading[];
}

/** Which conditions of the exemption an income fails, and which nobody has confirmed. */
function conditionsOf(asset: IpAssetInput, income: IpIncomeInput) {
  // A reason in failed rules the exemption out, one in open only keeps it from being confirmed.
  // All conditions are checked without stopping at the first, so the user sees every reason at
  // once.
  const { incomeOn, kind, zoneUse } = income;
  const failed: string[] = [];
  const open = [earnedAfterSale(asset, income)].filter((reason) => reason !== null);
  const { stage, registeredOn, protectionEndsOn } = asset;
  if (!GIRIS_IP_EXEMPTION_TYPES.includes(asset.ipType)) failed.push('Hak, patent ya da faydalı model değil.');
  // A right that has run out was registered when it earned.
  if (stage !== 'tescilli' && stage !== 'sona_erdi') failed.push('Hak tescilli değil.');
  else if (!registeredOn) open.push('Tescil tarihi yazılmamış.');
  else if (incomeOn < registeredOn) failed.push('Gelir, tescil tarihinden önce.');
  // The order matters: an income after the entered end has failed for certain, so the doubt about
  // an earlier end is raised only for income within the term.
  if (!protectionEndsOn) open.push('Korumanın bitiş tarihi yazılmamış.');
  else if (incomeOn > protectionEndsOn) failed.push('Gelir, koruma süresinden sonra.');
  else if (endedEarly(asset))
    open.push(
      `Hak sona ermiş, ama korumanın bitişi ${formatDate(protectionEndsOn)} yazılı; bu alana hakkın sona erdiği günü yazın.`,
    );
  if (asset.argeInTurkey === 'hayir') failed.push("Buluş, Türkiye'deki Ar-Ge faaliyetinin sonucu değil.");
  if (asset.argeInTurkey === 'belirsiz') open.push("Buluşun Türkiye'deki Ar-Ge faaliyetine bağı belirsiz.");
  // Other records of the invoice outrank the answer on the right. The state 'sayiliyor' means a
  // failed condition, and any other state leaves it open.
  if (zoneUse) (zoneUse.state === 'sayiliyor' ? failed : open).push(zoneUse.reason);
  else if (asset.tgbOverlap === 'evet')
    failed.push(
      'Aynı gelir teknokent istisnasına konu; iki istisnadan birlikte yararlanılamaz (KVK md. 5/B-6).',
    );
  if (!zoneUse && asset.tgbOverlap === 'belirsiz')
    open.push('Gelirin teknokent istisnasına konu olup olmadığı belirsiz.');
  if (asset.holder === 'belirsiz') open.push('Hakkın sahibi yazılmamış.');
  if (asset.holder === 'calisan' || asset.holder === 'universite')
    open.push('Hak sahibi şirket değil; tekel niteliğinde lisans yazılmamış.');
  if (kind === 'diger') open.push('Gelirin türü belirsiz.');
  return { failed, open };
}

/**
 * Failed conditions win over open ones, because confirming the open ones couldn't rescue the
 * income.
 */
export function assessIpIncome(
  asset: IpAssetInput,
  income: IpIncomeInput,
  set: ParameterSet,
): IpIncomeAssessment {
  const { failed, open } = conditionsOf(asset, income);
  // A known zero, not a missing sum: the income is certain to bring no exemption. The open reasons
  // are listed too, but the note of the figure names just the failed ones.
  if (failed.length)
    return {
      decision: 'kapsam_disi',
      reasons: [...failed, ...open],
      exemption: figure(0, [], { unit: 'para', note: failed.join(' ') }),
      params: [],
    };
  if (open.length)
    return {
      decision: 'dogrulanmali',
      reasons: open,
      exemption: missing(open.join(' '), [], ['istisna koşulları'], 'para'),
      params: [],
    };

  // The rate is the one in force on the day of the income, so a later change in the law doesn't
  // alter earlier income.
  const rate = readGirisParam(set, 'ipExemption', income.incomeOn);
  const inside = { decision: 'kapsam_icinde', params: [rate] } as const;
  // Tested against null, so that attributed earnings of 0 go on to the calculation.
  if (income.attributedMinor === null) {
    const reason = 'Buluşa atfedilen kazanç yazılmamış.';
    return { ...inside, reasons: [reason], exemption: missing(reason, [], ['atfedilen kazanç'], 'para') };
  }
  if (!rate.value) {
    const reason = girisMissingParamNote(rate, income.incomeOn);
    return { ...inside, reasons: [reason], exemption: missing(reason, [rate.source], [rate.code], 'para') };
  }
  // No more can be exempt than was earned: if 1,000 is attributed to an income of 900, the
  // calculation uses 900.
  const earning = minorToDecimal(Math.min(income.attributedMinor, income.amountMinor));
  // Going through kuruş and back rounds the sum to two places. At a rate of one half, 701.01 gives
  // 350.505 and so 350.51, and the reason shows the same rounded sum as the figure.
  const exempt = minorToDecimal(decimalToMinor(earning.times(rate.value)));
  return {
    ...inside,
    reasons: [
      `Atfedilen kazanç ${formatTRY(earning)} × ${formatPercent(rate.value)} = ${formatTRY(exempt)}.`,
      ...(income.attributionBasis ? [] : ['Kazancın buluşa nasıl atfedildiği yazılmamış.']),
    ],
    exemption: legalFigure(exempt, [rate]),
  };
}

/**
 * Sums up the incomes of one right in at most three issues, each with a count, instead of one
 * issue for each income.
 */
export function ipIncomeIssues(
  asset: IpAssetInput,
  incomes: readonly (IpIncomeInput & Pick<IpIncomeAssessment, 'decision' | 'exemption'>)[],
): GirisIssue[] {
  const { issues, add } = issuesOf(subjectOf(asset));
  const open = incomes.filter(({ decision }) => decision === 'dogrulanmali').length;
  if (open)
    add(
      'gelir_dogrulanmali',
      'uyari',
      `${open} gelirin istisna koşulları doğrulanmamış; istisna hesaplanmadı.`,
    );
  // These passed the conditions but lack the attributed earnings or the rate. Open incomes are
  // left out, since they were counted above.
  const unknown = incomes.filter(
    ({ decision, exemption }) => decision === 'kapsam_icinde' && !exemption.value,
  ).length;
  if (unknown)
    add('gelir_eksik', 'uyari', `${unknown} gelirin istisnası eksik bilgi nedeniyle hesaplanamadı.`);
  // May count an income a second time: one with attributed earnings but neither basis nor a known
  // rate is in both this count and the one before.
  const unfounded = incomes.filter(
    ({ attributedMinor, attributionBasis, decision }) =>
      decision === 'kapsam_icinde' && attributedMinor !== null && !attributionBasis,
  ).length;
  if (unfounded)
    add('atif_dayanagi', 'uyari', `${unfounded} gelirde kazancın buluşa nasıl atfedildiği yazılmamış.`);
  return issues;
}
