// What a KOSGEB file asks of its keeper: what is wrong first, then what comes next.
import { KOS_APPROVED_STAGES, KOS_RUNNING_STAGES } from '#shared/tesvik/kosgeb/codes.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { isActive, NOTHING_PENDING, type Sentence, said, wrongVersion } from '../dosya/advice.ts';
import { differenceText } from '../dosya/support-record.ts';
import type { KosFigures } from './state.ts';

/** The criteria and the call's deadlines concern an application only. */
const isApplying = ({ file }: KosFigures) => file.stage === 'basvuru';

/** Still to be sent while nobody takes it; whoever has applied is judged by the day on which he did. */
export const cannotApply = (figures: KosFigures): boolean =>
  isApplying(figures) && !figures.file.appliedOn && figures.context?.state.openForApplication === false;

/**
 * These deadline states turn into warnings. A deadline that is still 'bekliyor' belongs to the
 * next steps, where applicationSteps picks it up.
 */
const MISSED = ['gecti', 'gec_tamamlandi'];

/**
 * Entries that don't apply stay in the list as false or null; attentionOf runs them through said,
 * which leaves plain strings. With no programme context there is no word on the call or its
 * deadlines, but a failed assessment is still reported.
 */
function applicationWarnings(figures: KosFigures): Sentence[] {
  if (!isApplying(figures)) return [];
  const { assessment, context } = figures;
  return [
    assessment.status === 'olumsuz' && assessment.headline,
    context && cannotApply(figures) && `Program başvuruya açık görünmüyor. ${context.state.reason}`,
    ...(context?.deadlines ?? []).map(({ state, message }) => MISSED.includes(state) && message),
  ];
}

const creditWarnings = ({ credits, supports }: KosFigures): Sentence[] =>
  credits
    .filter(({ credit }) => isActive(credit))
    .flatMap(({ credit, issues }) => {
      const isRefused = credit.bankStatus === 'reddedildi';
      // Only an active line that still expects money through this very credit counts; once it is
      // cancelled or tied to another credit, the warning goes.
      const waiting = supports.some(
        ({ line }) => isActive(line) && line.creditId === credit.id && line.state === 'beklenen',
      );
      // Once the bank has refused, the credit's other issues are left out, and the only sentence
      // it can give is the one on a line still waiting for its money.
      return [
        ...(isRefused ? [] : issues.map((issue) => `${credit.bankName}: ${issue}`)),
        isRefused &&
          waiting &&
          `${credit.bankName} krediyi reddetti; krediye bağlı beklenen destek satırını iptal edin ya da başka krediye bağlayın.`,
      ];
    });

/**
 * Overpayment is judged only when both amounts are known, so a null never counts as zero here.
 * Equal amounts give no warning; with 800 decided and 900 paid the line is named.
 */
const lineWarnings = ({ supports }: KosFigures): Sentence[] =>
  supports
    .filter(({ line }) => isActive(line))
    .flatMap(({ line: { element, paidMinor, officialAmountMinor }, warning }) => [
      warning && `${element}: ${warning}`,
      paidMinor !== null &&
        officialAmountMinor !== null &&
        paidMinor > officialAmountMinor &&
        `${element}: ödenen tutar, kararda yazan tutardan fazla; ikisini kontrol edin.`,
    ]);

/** Paid less than was granted: a first part, or all that came. Of what is closed nothing more is to come. */
const partlyPaid = ({ file, supports }: KosFigures): Sentence[] =>
  KOS_RUNNING_STAGES.includes(file.stage)
    ? supports.map(({ line }) => {
        const { element, state, returnsLineId, officialAmountMinor, paidMinor } = line;
        // With 800.00 decided and 300.00 paid the rest is 500.00. A missing decision amount counts
        // as zero, which leaves no rest to ask about.
        const rest = (officialAmountMinor ?? 0) - (paidMinor ?? 0);
        // An expected line is passed over because its rest is still awaited; the sentence is for a
        // line marked as paid. A line that returns money isn't a support and is skipped as well.
        return (
          isActive(line) &&
          state === 'odendi' &&
          !returnsLineId &&
          paidMinor !== null &&
          rest > 0 &&
          `${element}: ${formatMoneyMinor(officialAmountMinor ?? 0)} desteğin ${formatMoneyMinor(rest)} kısmı ne ödenmiş ne de bekleniyor. Gelecekse satırı "Bekleniyor" yapıp gününü yazın; gelmeyecekse ya da ayrı satırdaysa destek tutarına ödeme olurundaki tutarı yazın.`
        );
      })
    : [];

/**
 * Collects the warnings of all parts of the file and lets said reduce them to the sentences that
 * apply. Dates are compared as ISO text, so a support period whose last day is today isn't over
 * yet; it is named from the next day on.
 */
export function attentionOf(figures: KosFigures, today: string): string[] {
  const { file, delays } = figures;
  return said([
    ...applicationWarnings(figures),
    wrongVersion(figures.version, file.appliedOn),
    ...delays.map(
      ({ label, dueOn, daysLate }) =>
        `${label}: beklenen tarihi (${formatDateTR(dueOn)}) ${daysLate} gün geçti; gerçekleştiyse durumunu ve tarihini yazın.`,
    ),
    ...lineWarnings(figures),
    ...partlyPaid(figures),
    ...creditWarnings(figures),
    ...figures.exceeded.map(
      ({ element, capMinor, heldMinor }) =>
        `${element}: programın üst sınırı ${formatMoneyMinor(capMinor)}, şirketin dosyalarında toplam ${formatMoneyMinor(heldMinor)} destek var. ${formatMoneyMinor(heldMinor - capMinor)} sınırı aşıyor; kararları kontrol edin.`,
    ),
    ...figures.outdated.map(
      ({ line, difference }) =>
        `${line.element}: ${differenceText(difference)}; satırın menüsünden destek kaydını güncelleyin.`,
    ),
    ...figures.withoutProject.map(
      ({ element }) =>
        `${element}: Ar-Ge hibesinin hangi projeye ait olduğu belli değil; destek kaydını açıp projesini seçin. O zamana kadar Ar-Ge indirimi kesin sayılmaz.`,
    ),
    KOS_APPROVED_STAGES.includes(file.stage) &&
      !file.decisionRef &&
      'Kurul kararının numarası yazılmamış; tutarlar kesinleşmiş sayılmaz.',
    KOS_RUNNING_STAGES.includes(file.stage) &&
      file.endsOn !== null &&
      file.endsOn < today &&
      `Destek süresi ${formatDateTR(file.endsOn)} tarihinde bitti; dosyanın aşamasını güncelleyin.`,
  ]);
}

function applicationSteps(figures: KosFigures): Sentence[] {
  const { file, assessment, context } = figures;
  if (file.stage === 'degerlendirme')
    return ['Kurul kararı gelince tarihini ve numarasını dosyaya yazın, aşamayı güncelleyin.'];
  if (!isApplying(figures)) return [];
  // The first waiting deadline, in the order the context lists them, takes the place of the
  // general request to apply and write down the date. Without one, that request appears until
  // appliedOn is filled in.
  const due = context?.deadlines.find(({ state }) => state === 'bekliyor');
  return [
    assessment.unverifiable.length > 0 &&
      `${assessment.unverifiable.length} ölçüt doğrulanamadı; eksik beyanları dosyaya girin, programın kaynaklarını Destek Kataloğunda doğrulayın.`,
    due?.message ?? (!file.appliedOn && 'Başvuruyu KOSGEB sisteminden yapınca tarihini yazın.'),
  ];
}

function supportSteps({ file, supports, credits, cash }: KosFigures): Sentence[] {
  if (!KOS_RUNNING_STAGES.includes(file.stage)) return [];
  // Keeps only what is a support and still stands: archived lines, cancelled lines and returns are
  // left out. If nothing remains, the file is asked for its lines even though rows exist.
  const lines = supports.flatMap(({ line }) =>
    isActive(line) && line.state !== 'iptal' && !line.returnsLineId ? line : [],
  );
  const unrecorded = lines.filter(({ supportId }) => !supportId).length;
  return [
    !lines.length && 'Kurulun kabul ettiği destek unsurlarını ayrı satırlar olarak ekleyin.',
    ...credits.map(
      ({ credit }) =>
        isActive(credit) &&
        credit.bankStatus === 'bekliyor' &&
        `${credit.bankName} kararını verince tahsis ettiği tutarı yazın.`,
    ),
    unrecorded > 0 &&
      `${unrecorded} destek satırının destek kaydını oluşturun; destek özetleri onu oradan okur.`,
    cash.entries.length > 0 && `${cash.entries.length} beklenen tutarı nakit planına aktarın.`,
  ];
}

export function nextOf(figures: KosFigures): string[] {
  const steps = said([
    !figures.file.programId && 'Dosyayı bir KOSGEB program kartına bağlayın.',
    ...applicationSteps(figures),
    ...supportSteps(figures),
    ...figures.repayable.map(
      ({ element, minor }) =>
        `${element}: geri ödemeli desteğin ${formatMoneyMinor(minor)} tutarı için taksit girilmemiş. Her taksiti, iadesi yapılan ödemeyi seçerek ayrı bir satır olarak vadesiyle ekleyin.`,
    ),
  ]);
  // The list is never empty: if no step applies, the reader is told so through NOTHING_PENDING.
  return steps.length ? steps : [NOTHING_PENDING];
}
