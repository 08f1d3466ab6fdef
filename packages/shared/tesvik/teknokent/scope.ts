// Whether a revenue line is income of the exempt activity. What nobody has answered stays open; it never passes.
import { formatDateTR } from '../../text/dates.ts';
import type { RevenueKind } from '../destek/projects.ts';
import { type QualifiedExpense, qualifiedRatio } from './keys.ts';
import type {
  TgbAnswer,
  TgbIncomeClass,
  TgbIpStatus,
  TgbIpType,
  TgbNature,
  TgbPlace,
  TgbScopeAnswer,
  TgbStage,
} from './records.ts';
import {
  PERIOD_RELATION_LABELS,
  periodRelation,
  type TgbDates,
  type TgbWindow,
  tgbWindow,
} from './window.ts';

/**
 * checkScope derives these from the single checks: one failure gives "kapsam_disi", otherwise one
 * open check gives "dogrulanmali", and only a full set of passes gives "kapsamda".
 */
export const SCOPE_OUTCOMES = ['kapsamda', 'kapsam_disi', 'dogrulanmali'] as const;
export type ScopeOutcome = (typeof SCOPE_OUTCOMES)[number];
export const SCOPE_OUTCOME_LABELS: Readonly<Record<ScopeOutcome, string>> = {
  kapsamda: 'Kapsamda',
  kapsam_disi: 'Kapsam dışı',
  dogrulanmali: 'Doğrulanmalı',
};

/**
 * The state of one check, as opposed to the outcome of the whole set.
 */
export const SCOPE_CHECK_STATES = ['uygun', 'uygun_degil', 'belirsiz'] as const;
type CheckState = (typeof SCOPE_CHECK_STATES)[number];

export interface ScopeCheck {
  label: string;
  state: CheckState;
  message: string;
}

export interface ScopeResult {
  outcome: ScopeOutcome;
  /**
   * Holds the result of every check, passed ones included, in the order of CHECKS.
   */
  checks: ScopeCheck[];
  /**
   * The messages of the failed checks or, if none failed, of the open ones; empty when everything
   * passes.
   */
  reasons: string[];
  /** What is still to be answered first. */
  question: string | null;
}

export interface AssessmentFacts {
  incomeClass: TgbIncomeClass;
  place: TgbPlace;
  nature: TgbNature;
  approvedScope: TgbScopeAnswer;
  basisRef: string | null;
  relatedPartyPurchase: TgbAnswer;
  purchasedIp: TgbAnswer;
  rightsTransfer: TgbAnswer;
  /**
   * One text answers several checks: revenue after the project's end, a right without
   * registration, a late application, a missing notification and a related buyer. Filling it in
   * for one of them settles the others as well.
   */
  verificationRef: string | null;
}

interface LinkedActivity {
  id: string;
  name: string;
  /**
   * Both bounds are inclusive, and null leaves that side open.
   */
  validFrom: string | null;
  validTo: string | null;
}

/**
 * Extends QualifiedExpense so that the whole record can be handed to qualifiedRatio.
 */
interface LinkedIp extends QualifiedExpense {
  id: string;
  title: string;
  type: TgbIpType;
  status: TgbIpStatus;
  applicationDate: string | null;
  registrationDate: string | null;
  registrationNo: string | null;
  notificationDate: string | null;
  notificationRef: string | null;
  periodFrom: string | null;
  periodTo: string | null;
  /**
   * When false, the ratio is neither computed nor asked for, even if the amounts are missing.
   */
  ratioRequired: boolean;
}

export interface ScopeInput extends AssessmentFacts {
  revenueDate: string;
  /** The last day for the yearly return that declares the revenue. */
  returnDueOn: string;
  revenueKind: RevenueKind;
  project: {
    stage: TgbStage;
    acceptanceRef: string | null;
    acceptanceDate: string | null;
    window: TgbWindow;
  };
  activity: LinkedActivity | null;
  ip: LinkedIp | null;
}

/**
 * The same right under the field names of its stored record; scopeInputOf maps them to type and
 * status.
 */
type Ip = Omit<LinkedIp, 'type' | 'status'> & { rightType: TgbIpType; ipStatus: TgbIpStatus };

interface ScopeRecords {
  revenue: { revenueDate: string; kind: RevenueKind };
  returnDueOn: string;
  registration: TgbDates & { stage: TgbStage; acceptanceRef: string | null };
  assessment: AssessmentFacts;
  activity: LinkedActivity | null;
  ip: Ip | null;
}

/**
 * Flattens the records into the one object that the checks read. The assessment is spread first,
 * so the fields named after it would win on a clash, and the registration's dates are reduced to a
 * window here so that no check has to work it out again.
 */
export const scopeInputOf = ({
  revenue,
  returnDueOn,
  registration,
  assessment,
  activity,
  ip,
}: ScopeRecords): ScopeInput => ({
  ...assessment,
  revenueDate: revenue.revenueDate,
  returnDueOn,
  revenueKind: revenue.kind,
  project: {
    stage: registration.stage,
    acceptanceRef: registration.acceptanceRef,
    acceptanceDate: registration.acceptanceDate,
    window: tgbWindow(registration),
  },
  activity,
  ip: ip && { ...ip, type: ip.rightType, status: ip.ipStatus },
});

/**
 * A state with its message; the three helpers below are the only places where the checks spell out
 * a state.
 */
type Verdict = readonly [CheckState, string];
const fits = (message: string): Verdict => ['uygun', message];
const fails = (message: string): Verdict => ['uygun_degil', message];
const asks = (message: string): Verdict => ['belirsiz', message];

/**
 * Any one of the three signs is enough. It matters only when no right is linked, since a linked
 * right is examined whatever these say.
 */
const isIpIncome = ({ incomeClass, revenueKind, rightsTransfer }: ScopeInput) =>
  incomeClass === 'fikri_hak' || revenueKind === 'fikri_hak' || rightsTransfer === 'evet';

/**
 * Revenue from before the acceptance fails even if the approval number is missing, because no
 * number could change that. Revenue on the day of acceptance is not too early.
 */
function acceptance({ project, revenueDate }: ScopeInput): Verdict {
  const { acceptanceDate } = project;
  if (acceptanceDate && revenueDate < acceptanceDate)
    return fails(`Proje ${formatDateTR(acceptanceDate)} tarihinde kabul edildi; öncesi istisnaya girmez.`);
  if (acceptanceDate && project.acceptanceRef)
    return fits(`Proje ${formatDateTR(acceptanceDate)} tarihinde kabul edildi.`);
  // Reached only when the date or the number is missing. A project cancelled after a complete
  // acceptance passes here, and the period check deals with its later revenue.
  return project.stage === 'iptal_edildi'
    ? fails('Proje kabul edilmeden iptal edildi.')
    : asks('Projenin kabul olayını onay numarasıyla kaydedin; kabul edilmeden gelir istisnaya giremez.');
}

function period({ revenueDate, project: { window, stage }, verificationRef }: ScopeInput): Verdict {
  // The relation decides everything below, and its label opens most of the messages.
  const relation = periodRelation(revenueDate, window);
  const dated = `${PERIOD_RELATION_LABELS[relation]} (${formatDateTR(revenueDate)}).`;
  switch (relation) {
    case 'proje_icinde':
      return fits(dated);
    case 'proje_oncesi':
    // No document helps in these two cases, unlike revenue that arises after the project's end.
    case 'cikis_sonrasi':
      return fails(dated);
    case 'bilinmiyor':
      return asks('Projenin başlangıç ve bitiş tarihlerini yazın; gelirin dönemi belirlenemedi.');
    // A finished project's product is still sold from the zone: that takes proof.
    case 'proje_sonrasi':
      // Tested before the document, so written proof cannot bring revenue back in once the project
      // is cancelled.
      if (stage === 'iptal_edildi')
        return fails(`Proje iptal edildikten sonra (${formatDateTR(revenueDate)}).`);
      return verificationRef
        ? fits(`${dated} Dayanak: ${verificationRef}`)
        : asks(
            'Gelir proje bittikten sonra doğmuş. Ürünün bu projede geliştirildiğini ve bölgede kalındığını gösteren belgeyi doğrulama alanına yazın.',
          );
  }
}

/**
 * Passes product income and income from rights alike; what a right needs in addition is left to
 * intellectualProperty.
 */
function incomeClass({ incomeClass: kind }: ScopeInput): Verdict {
  if (kind === 'belirsiz') return asks('Gelirin sınıfını seçin.');
  return kind === 'faaliyet_disi'
    ? fails('Faiz, kur farkı ve varlık satışı gibi faaliyet dışı gelirler istisnaya girmez.')
    : fits('Gelir faaliyetten ya da fikrî haktan doğuyor.');
}

function place({ place: where }: ScopeInput): Verdict {
  if (where === 'belirsiz') return asks('Çalışmanın nerede yapıldığını seçin.');
  return where === 'bolge_disi'
    ? fails('Çalışma bölge dışında yapılmış.')
    : fits('Çalışma bölgede ya da izinle bölge dışında yapılmış.');
}

function nature({ nature: work }: ScopeInput): Verdict {
  if (work === 'belirsiz') return asks('İşin niteliğini seçin.');
  // Has its own message because part of such income may still count: the share owed to a right can
  // be recorded as a separate line.
  if (work === 'seri_uretim')
    return fails(
      'Seri üretim kazancı istisnaya girmez. Fikrî hakka düşen payı ayrı bir gelir satırı olarak kaydedin.',
    );
  return work === 'ticari'
    ? fails('Alım satım ve aracılık kazancı istisnaya girmez.')
    : fits('İş Ar-Ge, yazılım ya da tasarımdır.');
}

/**
 * The answer comes first, then the link, the approval's dates and the written basis. A missing
 * basis is asked for only when nothing earlier has already ruled the revenue out.
 */
function approvedScope({ approvedScope: answer, basisRef, activity, ip, revenueDate }: ScopeInput): Verdict {
  if (answer === 'disinda') return fails('İş, projenin onaylı kapsamının dışında.');
  if (answer === 'belirsiz') return asks('İşin onaylı kapsamda olup olmadığını seçin.');
  // A linked right is enough on its own; with no activity the two date tests below are skipped.
  if (!activity && !ip) return asks('Geliri onaylı bir faaliyete ya da fikrî hakka bağlayın.');
  // Revenue on the first or the last day of the approval is inside; a day before or after is
  // outside.
  if (activity?.validFrom && revenueDate < activity.validFrom)
    return fails(`"${activity.name}" onayı ${formatDateTR(activity.validFrom)} tarihinde başlıyor.`);
  if (activity?.validTo && revenueDate > activity.validTo)
    return fails(`"${activity.name}" onayı ${formatDateTR(activity.validTo)} tarihinde bitti.`);
  return basisRef
    ? fits(`Dayanak: ${basisRef}`)
    : asks('İşin onaylı kapsamda olduğunu gösteren belgeyi dayanak alanına yazın.');
}

/**
 * Never fails. Answering "evet" has its effect through isIpIncome, which makes a linked right
 * necessary.
 */
function rightsTransfer({ rightsTransfer: answer }: ScopeInput): Verdict {
  if (answer === 'belirsiz') return asks('Satışla birlikte hakların devredilip devredilmediğini seçin.');
  return fits(
    answer === 'evet' ? 'Haklar devrediliyor; fikrî hak koşulları aranır.' : 'Haklar devredilmiyor.',
  );
}

/**
 * Definite exclusions come first, then the gaps that a document can fill, and the ratio last. A
 * gap leaves the check open instead of failing it, since the missing record can still be added.
 */
function intellectualProperty(input: ScopeInput): Verdict {
  const { ip, revenueDate, returnDueOn, verificationRef } = input;
  // Revenue with no sign of a right passes, so ordinary product sales are not held up by this
  // check.
  if (!ip)
    return isIpIncome(input) ? asks('Geliri fikrî hak kaydına bağlayın.') : fits('Fikrî hak geliri değil.');
  const { title, status, periodFrom, periodTo } = ip;
  // Placed ahead of every test that accepts verificationRef, so a document does not outweigh a
  // refusal.
  if (status === 'reddedildi') return fails(`"${title}" başvurusu reddedildi.`);
  // Both ends of the tracked period count as inside, and a missing end sets no limit on that side.
  if ((periodFrom && revenueDate < periodFrom) || (periodTo && revenueDate > periodTo))
    return fails(`Gelir, "${title}" için izlenen dönemin dışında.`);
  // A right that has run out was registered when it earned.
  if (status === 'sona_erdi' && !periodTo)
    return asks(
      `"${title}" koruması sona erdi. Korumanın son gününü izlenen dönemin bitişine yazın; o güne kadarki gelir istisnaya girebilir.`,
    );
  // The status alone is not enough: a number or a date has to back it up.
  const registered =
    (status === 'tescilli' || status === 'sona_erdi') && (ip.registrationNo || ip.registrationDate);
  // Law 4691, provisional art. 2: who has applied by the last day of the return benefits from the income's period on.
  const appliedOn = ip.applicationDate ?? ip.registrationDate;
  // For a right still applied for, the date is what makes it count, so the status without one
  // falls through to the question below.
  const applied = status === 'basvuruldu' && appliedOn !== null;
  if (!registered && !applied && !verificationRef)
    return asks(
      `"${title}" tescilli görünmüyor. Tescil numarasını ya da tarihini, başvurulduysa başvuru tarihini, tescil gerekmiyorsa bunu gösteren belgeyi yazın.`,
    );
  // Applies to registered rights as well, as soon as a date is known. An application on the last
  // day itself is in time; a later one needs a document.
  if (appliedOn && appliedOn > returnDueOn && !verificationRef)
    return asks(
      `"${title}" başvurusu, gelirin beyannamesinin son gününden (${formatDateTR(returnDueOn)}) sonra yapılmış; istisnaya girdiğini gösteren belgeyi yazın.`,
    );
  // A date, a reference or the verification document is enough; the question is asked only when
  // all three are missing.
  if (!ip.notificationDate && !ip.notificationRef && !verificationRef)
    return asks(`"${title}" hakkının idareye bildirimini yazın.`);
  // Only whether the ratio can be established matters here, not its size: 0.2 passes just as 1
  // does. A missing or invalid ratio keeps the check open with the message from qualifiedRatio.
  const ratio = ip.ratioRequired ? qualifiedRatio(ip) : null;
  return ratio?.message ? asks(ratio.message) : fits(`"${title}" hakkının koşulları tamam.`);
}

/**
 * A related buyer does not rule the revenue out, but the check stays open until a document on the
 * price is given.
 */
function relatedParty({ relatedPartyPurchase: answer, verificationRef }: ScopeInput): Verdict {
  if (answer === 'belirsiz') return asks('Alıcının ilişkili kişi olup olmadığını seçin.');
  if (answer === 'evet' && !verificationRef)
    return asks(
      'Alıcı ilişkili kişi: bedelin emsale uygun olduğunu gösteren belgeyi doğrulama alanına yazın.',
    );
  return fits(
    answer === 'evet' ? `Bedelin emsale uygunluğu: ${verificationRef}` : 'Alıcı ilişkili kişi değil.',
  );
}

function purchasedIp({ purchasedIp: answer, ip }: ScopeInput): Verdict {
  if (answer === 'belirsiz') return asks('Hakkın satın alınıp alınmadığını seçin.');
  // No linked right counts the same as one whose ratio is not required. Once a right with a
  // required ratio is linked, intellectualProperty checks the ratio itself.
  if (answer === 'evet' && !ip?.ratioRequired)
    return asks(
      'Satın alınan hakta istisna nitelikli harcama oranıyla sınırlanır: geliri, oranı aranan bir fikrî hakka bağlayın.',
    );
  return fits(answer === 'evet' ? 'Gelir nitelikli harcama oranıyla sınırlanıyor.' : 'Hak satın alınmadı.');
}

/**
 * The order matters: it is the order of the results and reasons, and the first open check supplies
 * the question the user sees. No check uses another's verdict, so moving a row changes only what
 * is shown first.
 */
const CHECKS: readonly (readonly [label: string, check: (input: ScopeInput) => Verdict])[] = [
  ['Projenin kabulü', acceptance],
  ['Gelirin dönemi', period],
  ['Gelirin sınıfı', incomeClass],
  ['Çalışmanın yeri', place],
  ['İşin niteliği', nature],
  ['Onaylı kapsam', approvedScope],
  ['Hakların devri', rightsTransfer],
  ['Fikrî hak', intellectualProperty],
  ['İlişkili kişi', relatedParty],
  ['Satın alınan hak', purchasedIp],
];

export function checkScope(input: ScopeInput): ScopeResult {
  // Every check runs even after one has failed, so the user sees all the obstacles at once.
  const checks = CHECKS.map(([label, check]): ScopeCheck => {
    const [state, message] = check(input);
    return { label, state, message };
  });
  const messagesOf = (state: CheckState) =>
    checks.filter((check) => check.state === state).map(({ message }) => message);
  const [failed, open] = [messagesOf('uygun_degil'), messagesOf('belirsiz')];
  // A failure outweighs open checks. With one failed and two open, the outcome is "kapsam_disi"
  // with a single reason, and no question is put because answering it could not help.
  if (failed.length) return { outcome: 'kapsam_disi', checks, reasons: failed, question: null };
  // With two open checks the outcome is "dogrulanmali", both messages are reasons and the first is
  // the question. With none, the reasons are empty and the question is null.
  return {
    outcome: open.length ? 'dogrulanmali' : 'kapsamda',
    checks,
    reasons: open,
    question: open[0] ?? null,
  };
}
