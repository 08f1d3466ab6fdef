// What a file asks of its keeper: what is wrong first, then what comes next.

import { monthsBetween } from '#shared/dates/months.ts';
import { D } from '#shared/money/decimal.ts';
import { sumMinor } from '#shared/money/minor.ts';
import {
  isContracted,
  isOpenClaim,
  TKD_ENDED_STAGES,
  TKD_FAILED_STAGES,
  type TkdPaymentState,
} from '#shared/tesvik/tubitak/codes.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { capitalized } from '#shared/text/folding.ts';
import { NOTHING_PENDING, type Sentence, said, wrongVersion } from '../dosya/advice.ts';
import { differenceText } from '../dosya/support-record.ts';
import type { TkdFigures } from './state.ts';

/** Early enough to gather a year's papers. */
const FOLLOW_UP_NOTICE_MONTHS = 3;

const isActive = ({ status }: { status: string }) => status === 'aktif';
/**
 * Money still to come in on a live record. A refund ('cikis') may be expected too, but it brings
 * no support and stays out of what endedProject and attentionOf count.
 */
const isAwaited = (payment: TkdFigures['payments'][number]) =>
  isActive(payment) && payment.state === 'beklenen' && payment.direction === 'giris';

/** The call's deadlines concern an application only; its signed papers may follow when it is already judged. */
export const deadlinesOf = ({ file, context }: Pick<TkdFigures, 'file' | 'context'>) =>
  (context?.deadlines ?? []).filter(
    ({ kind }) => file.stage === 'basvuru' || (file.stage === 'degerlendirme' && kind === 'imzali_belge'),
  );

/**
 * Gives a claim up to three sentences: its blocking issues, its doubtful ones and a missing
 * decision number. A group quotes its first message alone, so three blocking issues read as "3
 * engel var." and the first of them; that is why the order within a group matters.
 */
function claimWarnings({ claims }: TkdFigures): string[] {
  return claims.flatMap(({ claimNo, issues, entitledMinor, decisionRef, status }) => {
    const blocking = issues.filter(({ severity }) => severity === 'engel');
    // A paper that lacks is lacking of many expenses, and would hide what is wrong with one.
    const doubtful = issues
      .filter(({ severity }) => severity === 'uyari')
      .toSorted((a, b) => Number(a.code === 'kanit') - Number(b.code === 'kanit'));
    return said([
      blocking.length > 0 && `Talep ${claimNo}: ${blocking.length} engel var. ${blocking[0]?.message}`,
      doubtful.length > 0 && `Talep ${claimNo}: ${doubtful.length} uyarı var. ${doubtful[0]?.message}`,
      status === 'aktif' &&
        entitledMinor !== null &&
        !decisionRef &&
        `Talep ${claimNo}: hak edilen tutar yazılı ama karar yazısının numarası yok.`,
    ]);
  });
}

type Claim = TkdFigures['claims'][number];

/**
 * Payment kinds that use up what a claim is entitled to. The set-offs belong here because support
 * netted against an advance or a debt would otherwise be reported as missing; a kind that is not
 * listed leaves the rest unchanged.
 */
const SETTLES_CLAIM: readonly string[] = ['donem_odemesi', 'avans_mahsubu', 'borc_mahsubu', 'diger'];

/** What of a decided claim has neither come nor been set off, and is nowhere expected; 0 while nothing of it is recorded. */
function forgottenRest({ payments }: TkdFigures, { id, entitledMinor }: Claim): number {
  // Payments that came and those still expected both count, so the rest is what no live record
  // accounts for. Anything but 'cikis' passes, which lets a set-off count without being marked as
  // 'giris'.
  const settling = payments.filter(
    (payment) =>
      isActive(payment) &&
      payment.state !== 'iptal' &&
      payment.direction !== 'cikis' &&
      SETTLES_CLAIM.includes(payment.kind),
  );
  // In minor units: entitled 100000, with 60000 recorded for the claim and 10000 naming no claim,
  // leaves 30000. With nothing recorded for the claim itself the answer is 0. Without the floor at
  // 0 an overpaid claim would give a negative rest, which the callers would take as true.
  const sumOf = (claimId: string | null) =>
    Number(sumMinor(settling.filter((one) => one.claimId === claimId).map(({ amountMinor }) => amountMinor)));
  // What names no claim may be any claim's.
  return sumOf(id) ? Math.max(0, (entitledMinor ?? 0) - sumOf(id) - sumOf(null)) : 0;
}

/**
 * Setting the claim to "Ödendi" takes it out of this state, and so ends both the hint of
 * partlyPaid and the steps that contractSteps draws from decided claims.
 */
const isDecided = (claim: Claim) => isActive(claim) && claim.claimStatus === 'karar_verildi';

const partlyPaid = (figures: TkdFigures): string[] =>
  figures.claims.filter(isDecided).flatMap((claim) => {
    const rest = forgottenRest(figures, claim);
    return rest
      ? `Talep ${claim.claimNo}: hak edilen ${formatMoneyMinor(claim.entitledMinor ?? 0)} desteğin ${formatMoneyMinor(rest)} kısmı ne ödenmiş ne de bekleniyor. Gelecekse kalanı ayrı bir ödeme, avanstan düşüldüyse "Avans mahsubu" olarak ekleyin; gelmeyecekse talebin durumunu "Ödendi" yapın.`
      : [];
  });

/** Both rates are known and differ: the letter wins, and somebody should know. */
function rateConflict({ file }: TkdFigures): Sentence {
  const { decisionRateText, frozenRateText } = file;
  // The rates are compared as decimals and not as text, so 0.6 and 0.60 are no conflict.
  if (!decisionRateText || !frozenRateText || D(decisionRateText).eq(D(frozenRateText))) return null;
  return `Karar yazısındaki oran (${formatPercent(decisionRateText)}) sözleşmede dondurulandan (${formatPercent(frozenRateText)}) farklı; karar yazısındaki oran uygulanıyor.`;
}

/** A project that is over brings no more support, but its file would go on expecting it. */
function endedProject({ file, project, payments }: TkdFigures): Sentence {
  const isArchived = project?.status === 'arsiv';
  const isRunning = isActive(file) && file.stage !== 'reddedildi' && !TKD_ENDED_STAGES.includes(file.stage);
  // A project that was not found is neither archived nor cancelled here, so its file gets no
  // sentence.
  if (!isRunning || (!isArchived && project?.phase !== 'iptal_edildi')) return null;
  const awaited = payments.filter(isAwaited);
  const amount = formatMoneyMinor(sumMinor(awaited.map(({ amountMinor }) => amountMinor)));
  // A contracted file has to be moved to its ended stage, while an application goes to the
  // archive. Parts that do not apply are false and must be filtered out before the join, or that
  // word would land in the text.
  return [
    `Proje ${isArchived ? 'arşivde' : 'iptal edildi'}, dosyası ise sürüyor;`,
    isContracted(file)
      ? `${isArchived ? 'proje başka bir projeyle birleştiyse dosyada o projeyi seçin, sözleşme bittiyse ' : ''}dosyanın aşamasını "Sözleşme sonlandırıldı" yapın.`
      : 'başvuruyu geri çektiyseniz dosyayı arşive alın.',
    awaited.length > 0 &&
      `Dosya hâlâ ${amount} tahsilat bekliyor: ${awaited.map(({ label }) => label).join(', ')}.`,
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * Collects the warnings in a fixed order: project and programme version first, then missed dates,
 * claims, amounts and rates, with the gaps last. Dates are compared as ISO text, so a report due
 * today is not yet late.
 */
export function attentionOf(figures: TkdFigures, today: string): string[] {
  const { file, periods, payments, cash, tier, amounts, gaps, rate } = figures;
  // A failed stage turns the advice around: expected receipts are to be cancelled, while the hints
  // on an unpaid rest, an outdated rate, the tier and the gaps fall silent.
  const isLost = TKD_FAILED_STAGES.includes(file.stage);
  const inVain = payments.filter(isAwaited);
  return said([
    endedProject(figures),
    wrongVersion(figures.version, file.submittedOn),
    ...deadlinesOf(figures).map(({ state, message }) => state === 'gecti' && message),
    ...cash.delays.map(
      ({ label, dueOn, daysLate }) =>
        `${label}: beklenen tarihi (${formatDateTR(dueOn)}) ${daysLate} gün geçti; gerçekleştiyse durumunu ve tarihini yazın.`,
    ),
    ...periods.map(
      ({ id, periodNo, reportDueOn }) =>
        reportDueOn !== null &&
        reportDueOn < today &&
        figures.pendingReports.some((pending) => pending.id === id) &&
        `${periodNo}. dönem raporunun son tarihi (${formatDateTR(reportDueOn)}) geçti; rapor gönderilmemiş görünüyor.`,
    ),
    ...claimWarnings(figures),
    ...(isLost ? [] : partlyPaid(figures)),
    ...amounts.warnings,
    isLost &&
      inVain.length > 0 &&
      `Bu dosyadan ${inVain.length} tahsilat hâlâ bekleniyor görünüyor; gelmeyecekse ödeme kaydını iptal edin.`,
    cash.owedAdvanceMinor > 0 &&
      `Proje sona erdi, ama avansın ${formatMoneyMinor(cash.owedAdvanceMinor)} kısmı mahsup edilmedi; bu tutar TÜBİTAK'a iade edilir. İadeyi son günüyle ödeme olarak kaydedin.`,
    figures.difference &&
      `${capitalized(differenceText(figures.difference))}; "Destek kaydını güncelle" düğmesiyle düzeltin.`,
    rateConflict(figures),
    !isLost && figures.rateOutdated,
    // The tier speaks for an application; later only what was frozen or decided counts.
    !isLost && rate.origin !== 'karar' && rate.origin !== 'sozlesme_dondurulmus' && tier?.reason,
    ...(isLost ? [] : gaps),
  ]);
}

function applicationSteps(figures: TkdFigures): Sentence[] {
  const { file } = figures;
  if (file.stage === 'degerlendirme')
    return ['Karar yazısı gelince numarasını, oranını ve tavanını dosyaya yazın.'];
  if (file.stage !== 'basvuru') return [];
  // The first waiting deadline takes precedence. Without one, the reminder to enter the submission
  // follows, unless the submission date is already there.
  const due = deadlinesOf(figures).find(({ state }) => state === 'bekliyor');
  return [due?.message ?? (!file.submittedOn && 'Başvuruyu gönderince tarihini ve numarasını yazın.')];
}

function contractSteps(figures: TkdFigures): Sentence[] {
  const { file, rate, budget, periods, claims, payments, cash } = figures;
  if (!isContracted(file) || TKD_FAILED_STAGES.includes(file.stage)) return [];
  const claimsWith = (wanted: TkdPaymentState) =>
    new Set(
      payments.flatMap((payment) =>
        isActive(payment) && payment.state === wanted ? (payment.claimId ?? []) : [],
      ),
    );
  const [paid, awaited] = [claimsWith('gerceklesti'), claimsWith('beklenen')];
  // A claim with a payment still awaited needs nothing but patience, and one with a forgotten rest
  // is already reported by partlyPaid, so both stay out of the steps.
  const decided = claims.filter(
    (claim) => isDecided(claim) && !awaited.has(claim.id) && !forgottenRest(figures, claim),
  );
  // With 5 decided claims, 2 of them without a realised payment, toPay holds 2 and the other 3 are
  // suggested for "Ödendi".
  const toPay = decided.filter(({ id }) => !paid.has(id));
  const isPaid = decided.length > toPay.length;
  const open = claims.filter((claim) => isActive(claim) && isOpenClaim(claim));
  return [
    rate.origin === 'hesaplanamiyor' &&
      'Destek oranını dondurun ya da karar yazısındaki oranı dosyaya girin.',
    !budget.some(isActive) && 'Kurulun kabul ettiği bütçeyi gider sınıflarıyla girin.',
    !periods.some(isActive) && 'Rapor dönemlerini son tarihleriyle girin.',
    toPay.length > 0 && `${toPay.length} talebin kararı çıkmış; ödemesini kaydedin.`,
    isPaid &&
      `${decided.length - toPay.length} talebe ödeme yapılmış; tamamlandıysa durumunu "Ödendi" yapın.`,
    open.some(({ claimStatus }) => claimStatus === 'hazirlaniyor') &&
      'Hazırlanan talebin kanıtlarını tamamlayıp kuruma gönderin.',
    !file.supportId && 'Dosyanın destek kaydını oluşturun; destek özetleri onu oradan okur.',
    cash.plan.entries.length > 0 && `${cash.plan.entries.length} beklenen ödemeyi nakit planına aktarın.`,
  ];
}

export function nextOf(figures: TkdFigures, today: string): string[] {
  const { file, pendingReports } = figures;
  // The first pending report alone becomes a step. Its date is named as long as it has not passed;
  // attentionOf speaks of the overdue ones.
  const report = pendingReports[0];
  // The notice for a completed file shows from 0 up to, but not including, 3 months left; below 0
  // the period is over, and null means that no period was entered.
  const left = file.followUpUntil ? monthsBetween(today, file.followUpUntil) : null;
  const steps = said([
    !file.programId && 'Dosyayı bir program kartına bağlayın.',
    ...applicationSteps(figures),
    report &&
      `${report.periodNo}. dönem raporunu hazırlayıp ${report.reportDueOn && report.reportDueOn >= today ? `${formatDateTR(report.reportDueOn)} tarihine kadar ` : ''}kuruma gönderin.`,
    ...contractSteps(figures),
    figures.cash.owedAdvanceMinor > 0 && 'Mahsup edilmeyen avansın iadesini ödeme olarak kaydedin.',
    file.stage === 'tamamlandi' &&
      left !== null &&
      left >= 0 &&
      left < FOLLOW_UP_NOTICE_MONTHS &&
      `İzleme süresi ${formatDateTR(String(file.followUpUntil))} tarihinde bitiyor; istenen bildirimleri o güne kadar yapın.`,
  ]);
  return steps.length ? steps : [NOTHING_PENDING];
}
