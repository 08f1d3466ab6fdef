/*
 * Turns a saved run, the state of its machines and that of its certificate into sentences for the
 * reader. kdvNotes returns nothing: it appends to the lists it is given, so the notes of several
 * runs can gather in one object, each sentence opening with its run's title. Most of its tests
 * stand side by side and may all speak at once; in the breach part, the state of the certificate
 * chooses the wording. No figure is worked out again here.
 */
import type { Figure } from '../../../money/figure.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { formatTRY } from '../../../text/display.ts';
import type { ExemptionNotes } from '../notes.ts';
import type { ResultStatus, Verdict } from './result.ts';
import type { KdvWizard } from './vocabulary.ts';
import { ALLOWED_HANDOVER, type MachineExemption, type MachineLinesResult } from './watch.ts';

/**
 * The amounts are in minor units, and null means there is no figure, which the tests below treat
 * like zero.
 */
export interface NotedRun {
  title: string;
  wizard: KdvWizard;
  verdict: Verdict;
  /** Under which articles its machines are watched. */
  exemptions: readonly MachineExemption[];
  resultStatus: ResultStatus;
  exemptBaseMinor: number | null;
  carryForwardMinor: number | null;
  refundEvalMinor: number | null;
  filingLineCode: string | null;
}

/** What has happened to the investment certificate of a run. */
export interface RunCertificate {
  cancelled: boolean;
  /** What was free of VAT under it has been asked back. */
  recalled: boolean;
  /** The day of the investment's completion, where its machines were sold only since: that may need no permission. */
  soldSince: string | null;
  /** Why it no longer covered the purchase. */
  ended: string | null;
  /** The day of its issue, where something was bought before it. */
  issuedLater: string | null;
}

/**
 * A claim of zero is still printed as an amount; the word for not calculable appears when the
 * value is missing.
 */
const claimOf = ({ value }: Figure): string =>
  value ? `${formatTRY(value)} (ceza ve faiz hariç)` : 'hesaplanamadı';

/** Adds what a saved result asks of its reader. */
export function kdvNotes(
  notes: ExemptionNotes,
  run: NotedRun,
  machineCount: number,
  { overall, totalExposureVat }: Pick<MachineLinesResult, 'overall' | 'totalExposureVat'>,
  certificate: RunCertificate | null = null,
): void {
  // Putting the title in front here keeps the sentences of different runs apart once they share a
  // list.
  const say = (list: keyof ExemptionNotes, sentence: string) => notes[list].push(`${run.title}: ${sentence}`);
  if (certificate?.ended)
    say(
      'attention',
      `teşvik belgesi ${certificate.ended}; alım bundan sonra yapıldığı için istisna uygulanmaz (KDVK md. 13/d). Süre uzatıldıysa belgenin bitiş tarihini düzeltin.`,
    );
  if (certificate?.issuedLater)
    say(
      'attention',
      `teşvik belgesi ${formatDateTR(certificate.issuedLater)} tarihinde verildi; ondan önceki alıma istisna uygulanmaz (KDVK md. 13/d).`,
    );
  if (overall === 'ihlal') {
    // A sale after completion may have been permitted, so it is raised as a point of attention
    // with a conditional claim. After a recall neither branch speaks, and the claim isn't stated a
    // second time.
    if (certificate?.soldSince && !certificate.recalled)
      say(
        'attention',
        `makine, yatırım ${formatDateTR(certificate.soldSince)} tarihinde tamamlandıktan sonra satıldı, devredildi ya da başka işte kullanıldı. Bunun için Bakanlığın izni gerekiyor ve alınmadıysa alıcıdan aranacak KDV ${claimOf(totalExposureVat)}.`,
      );
    else if (!certificate?.recalled) {
      // A cancelled certificate decides the wording alone. Otherwise the text follows the
      // exemptions: m13 adds the watch window, d13 adds the sentence on allowed handovers, and a
      // run under both gets both.
      say(
        'critical',
        certificate?.cancelled
          ? `teşvik belgesi iptal edildi; alınmayan KDV ${claimOf(totalExposureVat)} alıcıdan vergi ziyaı cezası ve gecikme faiziyle aranır.`
          : `${run.exemptions.includes('m13') ? 'izleme penceresi içinde ' : ''}satış, devir ya da amaç dışı kullanım var; alıcıdan aranacak KDV ${claimOf(totalExposureVat)}.${run.exemptions.includes('d13') ? ` ${ALLOWED_HANDOVER}` : ''}`,
      );
      say(
        'next',
        'mali müşavirle zamanında alınmayan KDV, ceza ve faiz durumunu değerlendirin; düzeltme beyanı gerekebilir.',
      );
    }
    // Needs a certificate that is neither cancelled nor marked by sales after completion. A recall
    // doesn't silence this one.
    if (run.exemptions.includes('d13') && certificate && !certificate.cancelled && !certificate.soldSince)
      say(
        'next',
        'makine yatırımdan çıktıysa teşvik belgesindeki harcamasını arşive alın; yoksa yatırıma katkı fazla hesaplanır.',
      );
  }
  // A watch works on single machines, so a run under a watched exemption without machine lines
  // gets both a warning and the task of entering them. The three calendar years are named for m13
  // alone.
  if (run.exemptions.length && !machineCount) {
    say(
      'attention',
      `makine kalemleri girilmemiş; ${run.exemptions.includes('m13') ? 'üç takvim yılı ' : ''}izleme yapılamaz.`,
    );
    say('next', 'makine ve teçhizat listesini kayda ekleyin.');
  }
  if (run.verdict === 'dogrulanmali')
    say('attention', 'istisna kapsamı doğrulanmadı; doğrulanana kadar KDV hesaplanmış gibi hareket edin.');
  if (run.resultStatus === 'eksik') say('attention', 'sonuç hesaplanamadı (eksik parametre ya da bedel).');
  // The return's line matters once something was exempt: a base of 50000 without a code brings the
  // reminder, a base of null or 0 doesn't.
  if ((run.exemptBaseMinor ?? 0) > 0 && !run.filingLineCode)
    say(
      'next',
      'beyan satırı kaynağıyla girilmedi; GİB e-Beyan KDV rehberinden doğru satırı okuyup kayda yazın.',
    );
  if (run.wizard === 'gecici20' && (run.carryForwardMinor ?? 0) > 0)
    say('attention', 'indirilemeyen KDV devreden olarak izleniyor; bu istisnada iade edilmez.');
  // Points to the refund analysis instead of opening a second record here, and stays quiet when
  // the evaluated amount is zero or missing.
  if (run.wizard === 'hizmet_ihracati' && (run.refundEvalMinor ?? 0) > 0)
    say(
      'next',
      'iadesi değerlendirilecek KDV için KDV İade Analizi ekranında "Hizmet ihracatı" türünü çalıştırın; burada ikinci kayıt açılmaz.',
    );
}
