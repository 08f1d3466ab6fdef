// How far a certificate has come, what may go wrong and what is to be done next.

import { daysBetween } from '../../../dates/iso-date.ts';
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import { fromMinor } from '../../../money/minor.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { formatPercent, formatTRY } from '../../../text/display.ts';
import { topla } from '../../../vergi/hesap/arithmetic.ts';
import type { CertificateStatus } from '../../../vergi/tesvik/certificates.ts';
import { copiesNote } from '../../invoice-copies.ts';
import { ALLOWED_HANDOVER } from '../../istisna/kdv/watch.ts';
import type { IncentiveLevel } from '../belge/evaluate.ts';
import { classifyDeadline, deadlinePhrase } from '../deadline.ts';
import type { CertificateRegime } from '../records.ts';
import { type EmploymentCheck, type EmploymentSummary, summarizeEmployment } from './employment.ts';
import { LIFECYCLE_EVENT_LABELS, type LifecycleEventKind, OFFICIAL_EVENT_KINDS } from './event-kinds.ts';
import { evidenceOf, type LifecycleEvent, officialStage, type StageState } from './events.ts';
import {
  type DroppedMachine,
  droppedText,
  type Machine,
  type MachineSummary,
  summarizeMachines,
} from './machines.ts';
import { LIFECYCLE_STAGES, type StageCode } from './stages.ts';

/**
 * Everything the evaluation knows comes in through this snapshot, the judging day included. Days
 * are ISO strings, so comparing them as text puts them in order of time.
 */
export interface LifecycleInput {
  asOf: string;
  certificate: {
    id: string;
    certificateNo: string;
    regime: CertificateRegime;
    status: CertificateStatus;
    applicationDate: string | null;
    issueDate: string | null;
    revisionDate: string | null;
    /**
     * A day up to asOf ends the warnings about the term, but the visa's stage still asks for an
     * approved event.
     */
    completionVisaDate: string | null;
    /**
     * Null means that no term is known, and then neither the expired nor the approaching term is
     * reported.
     */
    endDate: string | null;
    /**
     * In minor units, unlike the Decimal amounts of the events. Left out, it counts as zero and
     * the comparison with a revision is skipped.
     */
    investmentMinor?: number;
  };
  /** The application as an assessment from before the certificate tells it. */
  assessmentApplication: { date: string; ref: string | null } | null;
  /** Active records only, the events in the order in which they happened. */
  events: readonly LifecycleEvent[];
  machines: readonly Machine[];
  /**
   * Each one is turned into a sentence and joined to the changed outlays of the machine summary,
   * so it surfaces as the same kind of risk.
   */
  dropped?: readonly DroppedMachine[];
  employment: readonly EmploymentCheck[];
  /**
   * The share of the investment carried out; null makes the stage speak of spendings without a
   * percentage.
   */
  realization: Decimal | null;
  hasSpendings: boolean;
  /**
   * Added to the machines invoiced before the application, so that one risk tells both as a single
   * number.
   */
  preApplicationSpendingCount: number;
  /** What a cancellation asks back of the supports that were used. */
  claim?: CancellationClaim | null;
  /** Why recorded uses of the contribution no longer fit the certificate. */
  outdatedUses?: readonly string[];
  /** The VAT of machines that were sold or used otherwise; none where its amount isn't known. */
  soldMachinesVat?: Decimal | null;
  /** Since when it is another company's. */
  transferredOn?: string | null;
}

/** How the certificate has left the company's way. */
function endingOf({ asOf, certificate, events, transferredOn }: LifecycleInput): 'iptal' | 'devir' | null {
  // Cancellation is looked at first, so a certificate that was handed over and also cancelled
  // counts as cancelled. The status alone is enough, and so is an event, approved or not.
  if (certificate.status === 'iptal' || events.some(({ kind }) => kind === 'iptal_karari')) return 'iptal';
  // The day of the handover itself already counts; a later one leaves the certificate running
  // until then.
  return transferredOn && transferredOn <= asOf ? 'devir' : null;
}

/**
 * For the VAT, zero and null differ: zero means that nothing is owed and raises no risk, null
 * means an unknown amount and still raises one.
 */
export interface CancellationClaim {
  /** Used through the reduced rate. */
  contribution: Decimal;
  /** On what was bought free of it; none where that isn't known. */
  vat: Decimal | null;
  /** What the company has had of the certificate's other supports. */
  others?: readonly { name: string; amount: Decimal }[];
}

/**
 * A good level is excluded by type, so the mere presence of an entry makes the overall level at
 * least 'dikkat'.
 */
export interface LifecycleRisk {
  code: string;
  level: Exclude<IncentiveLevel, 'iyi'>;
  message: string;
}

/**
 * The headline, level, counts and actions are all derived from the stages and risks of one
 * evaluation. After a cancellation or handover the actions narrow to that stage, while the counts
 * still cover all applicable stages.
 */
export interface Lifecycle {
  headline: string;
  level: IncentiveLevel;
  doneCount: number;
  applicableCount: number;
  current: StageCode;
  stages: ({ code: StageCode; name: string } & StageState)[];
  risks: LifecycleRisk[];
  note: string;
  nextActions: { label: string; detail: string }[];
  machines: MachineSummary;
  employment: EmploymentSummary;
}

const LIFECYCLE_NOTE =
  'Uyarılar yalnız bu programdaki kayıtlara dayanır; Bakanlık kayıtlarındaki durum E-TUYS’tan kontrol edilmelidir.';

const state = (status: StageState['status'], detail: string, evidence: string[] = []): StageState => ({
  status,
  detail,
  evidence,
});

/** When the certificate was applied for, from the first source that knows it. */
export function applicationOf({
  events,
  certificate,
  assessmentApplication,
}: Pick<LifecycleInput, 'events' | 'assessmentApplication'> & {
  /**
   * Asks for no more of the certificate than this one field, so a caller without a complete
   * certificate can use the same order of sources.
   */
  certificate: { applicationDate: string | null };
}): { date: string | null; ref: string | null } {
  // Takes the latest application only because the events arrive in order of time; unsorted input
  // would give whichever stands last.
  const event = events.findLast(({ kind }) => kind === 'basvuru');
  // The event wins even where the certificate names another day. If it has no reference, null is
  // returned; the assessment's reference isn't borrowed, as it would belong to another date.
  if (event) return { date: event.eventDate, ref: event.officialRef };
  if (certificate.applicationDate) return { date: certificate.applicationDate, ref: null };
  return assessmentApplication ?? { date: null, ref: null };
}

/**
 * Built once per evaluation and handed to both the stages and the risks, so the two can't disagree
 * on the figures.
 */
interface Summaries {
  machines: MachineSummary;
  employment: EmploymentSummary;
}

/**
 * A machine that lacks both invoice and payment is counted in both parts of the sentence, so the
 * two numbers may add up to more than the count of machines.
 */
function machineState({ count, withoutInvoice, withoutPayment }: MachineSummary): StageState {
  if (!count) return state('bekliyor', 'Makine listesi girilmemiş.');
  // An empty list yields 0 instead of a text, and the filter then removes it. With two machines of
  // which one is unpaid, only '1 makinenin ödemesi' is left.
  const open = [
    withoutInvoice.length && `${withoutInvoice.length} makinenin faturası`,
    withoutPayment.length && `${withoutPayment.length} makinenin ödemesi`,
  ].filter(Boolean);
  return open.length
    ? state('suruyor', `${open.join(', ')} eksik.`)
    : state('tamam', `${count} makinenin faturası ve ödemesi kayıtlı.`);
}

/**
 * Without a head count the stage waits instead of running, since a gap can't be told. With one, 10
 * of 10 is done and 8 of 10 is still under way.
 */
function employmentState({ latest, met }: EmploymentSummary): StageState {
  if (!latest) return state('bekliyor', 'İstihdam kaydı girilmemiş.');
  const { asOfDate, committed, actual } = latest;
  const day = formatDateTR(asOfDate);
  if (actual === null) return state('bekliyor', `${day} için fiilen çalışan sayısı girilmemiş.`);
  return state(
    met ? 'tamam' : 'suruyor',
    `${day}: ${committed} kişilik taahhüde karşılık ${actual} çalışan.`,
  );
}

/**
 * Has one case per stage code and no default, so under strict null checks a new code fails to
 * compile until it gets a state. Stages that need the ministry go through officialStage, whose
 * second argument is what shows while no matching event is recorded.
 */
function stageState(code: StageCode, input: LifecycleInput, { machines, employment }: Summaries): StageState {
  const { certificate, events, realization, hasSpendings } = input;
  // Filtering keeps the order of the events, so the evidence is listed as things happened.
  const of = (...kinds: LifecycleEventKind[]) => events.filter(({ kind }) => kinds.includes(kind));
  /** A date on the certificate's own record says that it happened, not that it was approved. */
  const dated = (date: string | null, kind: LifecycleEventKind) =>
    date &&
    state(
      'onay_bekliyor',
      `Belge kaydında ${formatDateTR(date)} tarihi var; "${LIFECYCLE_EVENT_LABELS[kind]}" olayı resmî onayıyla girilmemiş.`,
    );
  switch (code) {
    case 'basvuru': {
      // Uses the same function that supplies the date for judging early machine invoices, so the
      // stage and that risk rest on one application date. No approval is asked for.
      const { date, ref } = applicationOf(input);
      return date
        ? state(
            'tamam',
            `Başvuru tarihi ${formatDateTR(date)}${ref ? `, başvuru numarası ${ref}` : ''}.`,
            of('basvuru').map(evidenceOf),
          )
        : state('bekliyor', 'Başvuru tarihi kayıtlı değil.');
    }
    case 'belge':
      // The last argument lets one approval complete the stage, even where another event of the
      // same kind has none. The visa below is treated alike.
      return officialStage(
        of('belge_verildi'),
        dated(certificate.issueDate, 'belge_verildi') ||
          state('bekliyor', 'Belgenin verildiği kaydedilmemiş.'),
        true,
      );
    case 'revizyon':
      // Without that argument each revision needs its own approval, so a new unapproved one opens
      // the stage again. A certificate without revisions leaves the stage out of the counts.
      return officialStage(
        of('revizyon'),
        dated(certificate.revisionDate, 'revizyon') || state('uygulanmaz', 'Kayıtlı revizyon yok.'),
      );
    case 'makine_listesi':
      // Entered machines alone bring the stage only to waiting for approval; whether they are
      // invoiced and paid is the next stage's matter.
      return officialStage(
        of('makine_listesi_onayi'),
        machines.count
          ? state('onay_bekliyor', `${machines.count} makine girilmiş; listenin resmî onayı kayıtlı değil.`)
          : state('bekliyor', 'Makine listesi girilmemiş.'),
      );
    case 'fatura_odeme':
      return machineState(machines);
    case 'gerceklesme':
      // Spendings show progress but never complete the stage. The check of the share is one for
      // null: a Decimal of zero is an object and still prints as a percentage.
      return officialStage(
        of('gerceklesme_bildirimi'),
        hasSpendings
          ? state(
              'suruyor',
              realization
                ? `Yatırımın ${formatPercent(realization)} kadarı gerçekleşti; bildirim kayıtlı değil.`
                : 'Harcamalar girilmiş; bildirim kayıtlı değil.',
            )
          : state('bekliyor', 'Harcama girilmemiş.'),
      );
    case 'istihdam':
      return employmentState(employment);
    case 'tamamlama_vizesi':
      return officialStage(
        of('tamamlama_vizesi'),
        dated(certificate.completionVisaDate, 'tamamlama_vizesi') ||
          state('bekliyor', 'Tamamlama vizesi kayıtlı değil.'),
        true,
      );
    case 'devir_iptal':
      // Three kinds of event share this stage, and each needs its approval. Without any of them
      // the cancelled status speaks before the handover date; either one makes the stage
      // applicable, which gives an ended certificate its next action.
      return officialStage(
        of('devir', 'iptal_karari', 'geri_alma'),
        certificate.status === 'iptal'
          ? state('onay_bekliyor', 'Belge iptal durumunda; iptal kararı olay olarak girilmemiş.')
          : dated(input.transferredOn ?? null, 'devir') ||
              state('uygulanmaz', 'Kayıtlı devir veya iptal yok.'),
      );
  }
}

/**
 * Works in two phases. Until a recall is recorded it lists separately what will be asked back;
 * afterwards it reports at most one risk, for the part that the recalls don't cover.
 */
function claimRisks({ events, claim }: LifecycleInput): LifecycleRisk[] {
  if (!claim) return [];
  const { contribution, vat, others = [] } = claim;
  const recalls = events.filter(({ kind }) => kind === 'geri_alma');
  if (recalls.length) {
    // Once it has been asked back, the record of that tells, unless it names less than was used.
    const owed = topla([contribution, vat ?? ZERO, ...others.map(({ amount }) => amount)]);
    // A recall without an amount is taken to cover everything owed. With 5 of contribution and 4
    // of VAT, 9 is owed: a recall of 5 leaves a risk, one of 9 or without an amount leaves none.
    // An unknown VAT adds nothing to the sum.
    const recalled = topla(recalls.map(({ amount }) => amount ?? owed));
    return recalled.lessThan(owed)
      ? [
          {
            code: 'iptal_kalan',
            level: 'risk',
            message: `Geri alma olaylarında ${formatTRY(recalled)} yazıyor; belge iptal edildiği için kullanılan katkı${others.length ? ', öbür destekler' : ''} ve alınmayan KDV toplamı ${formatTRY(owed)} istenir. Kalanının istenip istenmediğini kontrol edin.`,
          },
        ]
      : [];
  }
  // The contribution needs to be above zero to be listed. The VAT is left out only when it is
  // known to be zero, since for null the check gives undefined and the message says that the
  // amount couldn't be calculated.
  return [
    ...(contribution.greaterThan(0)
      ? [
          {
            code: 'iptal_katki',
            level: 'risk' as const,
            message: `Belge iptal edildi: indirimli kurumlar vergisiyle kullanılan ${formatTRY(contribution)} katkı gecikme faiziyle geri istenir, vergi ziyaı cezası uygulanmaz (KVK md. 32/A-5 ve 6).`,
          },
        ]
      : []),
    ...(vat?.isZero()
      ? []
      : [
          {
            code: 'iptal_kdv',
            level: 'risk' as const,
            message: `Belge iptal edildi: istisnayla alınanların ${vat ? `${formatTRY(vat)} KDV’si` : 'alınmayan KDV’si (tutarı hesaplanamadı)'} gecikme faizi ve vergi ziyaı cezasıyla istenir (KDVK md. 13/d).`,
          },
        ]),
    ...(others.length
      ? [
          {
            code: 'iptal_destek',
            level: 'risk' as const,
            message: `Belge iptal edildi: yararlanılan öbür destekler de geri istenir: ${others.map(({ name, amount }) => `${name} ${formatTRY(amount)}`).join(', ')}.`,
          },
        ]
      : []),
  ];
}

/** A machine that left the investment takes its supports along. */
function soldMachineRisks({ events, claim, soldMachinesVat: vat = ZERO }: LifecycleInput): LifecycleRisk[] {
  // A recall without an amount stands for the whole VAT of the sold machines. Where that is
  // unknown too it adds zero, but its entry still counts as a recall in the next check.
  const recalled = events.flatMap(({ kind, amount }) =>
    kind === 'geri_alma' ? [amount ?? vat ?? ZERO] : [],
  );
  // A claim means a cancellation, which claimRisks already covers. Left out, the VAT defaults to
  // zero and ends here; null stays null, as defaults apply to undefined alone, and then any recall
  // silences the risk. With a VAT of 100, recalls of 40 keep it and recalls of 100 end it.
  if (claim || vat?.lessThanOrEqualTo(topla(recalled)) || (!vat && recalled.length)) return [];
  return [
    {
      code: 'makine_kdv',
      level: 'dikkat',
      message: `İstisnayla alınan bir makine satıldı, devredildi ya da başka işte kullanıldı: ${vat ? `${formatTRY(vat)} KDV’si` : 'alınmayan KDV’si (tutarı hesaplanamadı)'} gecikme faizi ve vergi ziyaı cezasıyla istenebilir (KDVK md. 13/d). ${ALLOWED_HANDOVER} Makine yatırım tamamlanmadan çıktıysa harcamasını arşive alın, yoksa katkı fazla hesaplanır; KDV ödendiyse "${LIFECYCLE_EVENT_LABELS.geri_alma}" olayını kaydedin.`,
    },
  ];
}

/** A revision that raised or cut the investment has no effect until the certificate holds its amount. */
function revisionRisks({ asOf, certificate, events }: LifecycleInput): LifecycleRisk[] {
  // The last revision up to asOf decides, so one planned for later isn't compared yet. The empty
  // object stands in where there is none and leaves the amount undefined.
  const { amount } = events.findLast(({ kind, eventDate }) => kind === 'revizyon' && eventDate <= asOf) ?? {};
  const held = fromMinor(certificate.investmentMinor ?? 0);
  // Both amounts must be above zero, so a revision without an amount or a certificate without one
  // raises nothing. The comparison is by value, as two Decimal objects are never the same object:
  // 50 against 40 warns, 50 against 50 doesn't.
  return amount?.greaterThan(0) && held.greaterThan(0) && !amount.equals(held)
    ? [
        {
          code: 'revizyon_tutari',
          level: 'dikkat',
          message: `Revizyon olayında ${formatTRY(amount)}, belgede ${formatTRY(held)} yatırım tutarı yazıyor; katkı belgedeki tutara göre hesaplanır. Tutarı Teşvik Belgeleri ve DİİB ekranında güncelleyin.`,
        },
      ]
    : [];
}

function risksOf(
  input: LifecycleInput,
  { machines, employment }: Summaries,
  hasVisa: boolean,
): LifecycleRisk[] {
  const { asOf, certificate, events, preApplicationSpendingCount } = input;
  // Negative once the term has passed: an end date of yesterday gives −1 and counts as expired,
  // one of today gives 0 and counts as approaching.
  const days = certificate.endDate ? daysBetween(asOf, certificate.endDate) : null;
  const isOver = endingOf(input) !== null;
  // The null check must stay inside this constant: TypeScript carries it over to the comparisons
  // of days in the list below, which wouldn't compile without it.
  const isOpen = certificate.status === 'aktif' && !hasVisa && !isOver && days !== null;
  // Not tied to whether the certificate has ended, because a handover or cancellation itself still
  // needs its approval recorded.
  const unapproved = events.filter(
    ({ kind, officialConfirmed }) => OFFICIAL_EVENT_KINDS.includes(kind) && !officialConfirmed,
  );
  const early = preApplicationSpendingCount + machines.beforeApplication.length;
  // Conditions that don't hold leave false in the list, to be filtered out on return. A gap in
  // employment is reported only if it is neither null nor zero, so an unknown head count raises
  // nothing.
  const risks: (LifecycleRisk | false)[] = [
    isOpen &&
      days < 0 && {
        code: 'sure_doldu',
        level: 'risk',
        message: `Belge süresi ${deadlinePhrase(days)} ve tamamlama vizesi kayıtlı değil; desteklerin geri alınması istenebilir.`,
      },
    isOpen &&
      days >= 0 &&
      classifyDeadline(days) !== 'uzak' && {
        code: 'sure_yaklasiyor',
        level: 'dikkat',
        message: `Belge süresi ${deadlinePhrase(days)}; tamamlama vizesi ya da süre uzatımı için başvurun.`,
      },
    early > 0 &&
      !isOver && {
        code: 'basvuru_oncesi_harcama',
        level: 'dikkat',
        message: `Başvurudan önceki tarihli ${early} harcama veya makine faturası var; hiçbir desteğe esas alınmaz.`,
      },
    machines.overduePayment.length > 0 &&
      !isOver && {
        code: 'odenmemis_makine',
        level: 'dikkat',
        message: `Faturası üzerinden uzun süre geçmiş, ödenmemiş makineler: ${machines.overduePayment.join(', ')}.`,
      },
    Boolean(employment.gap) &&
      !isOver && {
        code: 'istihdam_acigi',
        level: 'risk',
        message: `İstihdam taahhüdünde ${employment.gap} kişilik açık var; taahhüt sağlanmazsa destekler geri alınabilir.`,
      },
    unapproved.length > 0 && {
      code: 'onaysiz_olay',
      level: 'dikkat',
      message: `Resmî onayı girilmemiş olaylar: ${[...new Set(unapproved.map(({ kind }) => LIFECYCLE_EVENT_LABELS[kind]))].join(', ')}.`,
    },
  ];
  // Read from the raw machines, not from the summary, because the message needs the copies of the
  // single machine.
  const repeated = input.machines.filter(({ copies }) => copies?.length);
  // The order is the one the caller receives: what may be asked back comes first, then what
  // affects the contribution, then the remaining warnings. Changed outlays and repeated invoices
  // are reported even after the certificate has ended.
  return [
    ...claimRisks(input),
    ...soldMachineRisks(input),
    // What a cancelled certificate used is a claim already.
    ...(input.claim ? [] : (input.outdatedUses ?? [])).map((message) => ({
      code: 'katki_uymuyor',
      level: 'dikkat' as const,
      message,
    })),
    ...(isOver ? [] : revisionRisks(input)),
    ...risks.filter((risk) => risk !== false),
    ...machines.changedOutlays.map((message) => ({
      code: 'harcama_farki',
      level: 'dikkat' as const,
      message,
    })),
    ...repeated.map(({ description, copies = [] }) => ({
      code: 'fatura_tekrari',
      level: 'dikkat' as const,
      message: copiesNote(description, copies),
    })),
  ];
}

/**
 * Keyed by what endingOf returns, and used in place of the usual headline of counted stages.
 */
const ENDED = {
  iptal: 'Belge iptal edildi; yararlanılan desteklerin geri alınıp alınmadığını izleyin.',
  devir: 'Belge devredildi; kalan aşamalar devralan şirkettedir.',
};

/**
 * Summaries come first, stages and risks are both read from them, and the headline, counts and
 * actions are drawn from those. The input isn't changed.
 */
export function evaluateLifecycle(input: LifecycleInput): Lifecycle {
  // The application date has to be settled before the machines are summarised, since it decides
  // which of their invoices are too early.
  const machines = summarizeMachines(input.machines, input.asOf, applicationOf(input).date);
  // Makes a new summary instead of adding to the one received; the dropped machines must be in it
  // before the risks are collected, or they would go unreported.
  const summaries: Summaries = {
    machines: {
      ...machines,
      changedOutlays: [...machines.changedOutlays, ...(input.dropped ?? []).map(droppedText)],
    },
    employment: summarizeEmployment(input.employment, input.asOf),
  };
  const stages = LIFECYCLE_STAGES.map(({ code, name }) => ({
    code,
    name,
    ...stageState(code, input, summaries),
  }));
  // Stages that don't apply are left out of the count, so an unneeded revision neither holds
  // progress back nor counts as done.
  const applicable = stages.filter(({ status }) => status !== 'uygulanmaz');
  const open = applicable.filter(({ status }) => status !== 'tamam');
  // A visa that is recorded needs no reminder, approved or not; one that is planned for a later day does.
  const visas = input.events.filter(({ kind }) => kind === 'tamamlama_vizesi');
  // A missing date is skipped and one visa up to asOf is enough. A visa planned for 2099 leaves
  // the term's risk in place.
  const hasVisa = [input.certificate.completionVisaDate, ...visas.map(({ eventDate }) => eventDate)].some(
    (day) => day !== null && day <= input.asOf,
  );
  const risks = risksOf(input, summaries, hasVisa);

  const ending = endingOf(input);
  // A certificate that was cancelled or handed over has nothing ahead but that.
  const ahead = ending ? open.filter(({ code }) => code === 'devir_iptal') : open;
  // The first open stage in order, which need not follow directly on the last one done. With
  // everything complete it is the last applicable stage; the final fallback serves an empty list.
  const current = ending ? 'devir_iptal' : ((open[0] ?? applicable.at(-1))?.code ?? 'basvuru');
  // With 8 applicable stages and 5 open ones, 3 are done.
  const doneCount = applicable.length - open.length;
  // Undefined when nothing is ahead, and the headline then ends after the count.
  const [next] = ahead;
  // The worst risk sets the level: a single 'risk' is enough, otherwise any entry gives 'dikkat',
  // and only an empty list gives 'iyi'.
  return {
    headline: ending
      ? ENDED[ending]
      : `${applicable.length} aşamanın ${doneCount} tanesi tamam${next ? `; sıradaki: ${next.name}` : ''}.`,
    level: risks.some(({ level }) => level === 'risk') ? 'risk' : risks.length ? 'dikkat' : 'iyi',
    doneCount,
    applicableCount: applicable.length,
    current,
    stages,
    risks,
    note: LIFECYCLE_NOTE,
    nextActions: ahead.map(({ code, name }) => ({
      label: name,
      detail: LIFECYCLE_STAGES.find((stage) => stage.code === code)?.nextStep ?? '',
    })),
    ...summaries,
  };
}
