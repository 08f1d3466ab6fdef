/*
 * Shows the preliminary assessment of a KOSGEB file: the overall verdict as a notice, the criteria
 * behind it as a table, and below them what the file declares. The verdict and the criteria arrive
 * ready from the view; nothing is evaluated here. The declarations are read separately from the
 * file, so they appear even when there are no criteria to list.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import type { NoticeTone } from '#kit/page/notice-look.ts';
import type { Tone } from '#kit/page/tones.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { KosDetay, KosKart } from '#shared/contracts/tesvik/kosgeb/views.ts';
import { CRITERION_KIND_LABELS } from '#shared/tesvik/destek/catalogue.ts';
import { KOS_CRITERION_LABELS, KOS_EXCEPTION_LABELS, KOS_FACT_LABELS } from '#shared/tesvik/kosgeb/codes.ts';
import { KOS_TRAINING_LABELS } from '#shared/tesvik/kosgeb/training-levels.ts';
import { ENTERPRISE_SCALE_LABELS } from '#shared/tesvik/veri/assessment-choices.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { TabProps } from './tab.ts';

type Criterion = KosDetay['assessment']['results'][number];

/**
 * Keyed by the full status type, so a status added there does not compile until it has a tone. An
 * exempted criterion gets its own tone and is thus told apart from one that was met.
 */
const RESULT_TONES: Readonly<Record<Criterion['status'], Tone>> = {
  saglandi: 'success',
  muaf: 'info',
  saglanmadi: 'danger',
  dogrulanamadi: 'warning',
};

/**
 * Tones for the verdict on the whole file, which has statuses of its own, apart from those of a
 * single criterion. Even a positive one is only 'info', as it is preliminary.
 */
const NOTE_TONES: Readonly<Record<KosKart['assessment'], NoticeTone>> = {
  on_degerlendirme_olumlu: 'info',
  belirsiz: 'warning',
  olumsuz: 'danger',
};

const ofCriterion = columnsOf<Criterion>();
/**
 * Built once at module level, so the table receives the same array on every render.
 */
const COLUMNS = [
  ofCriterion.text('Ölçüt', ({ label }) => label, { wrap: true }),
  ofCriterion.text('Konu', ({ kind }) => CRITERION_KIND_LABELS[kind], { givesWay: true }),
  ofCriterion.status(KOS_CRITERION_LABELS, ({ status }) => status, 'Sonuç', RESULT_TONES),
  ofCriterion.text('Açıklama', ({ message }) => message, { wrap: true, maxWidth: '28rem' }),
  ofCriterion.text('Dayanak', ({ sourceRef }) => sourceRef, { givesWay: true }),
];

export function AssessmentTab({ view: { assessment, file } }: TabProps) {
  return (
    <div className="grid grid-cols-1 gap-4">
      <Notice tone={NOTE_TONES[assessment.status]}>{assessment.headline}</Notice>
      {assessment.results.length > 0 && (
        <DataTable
          caption="Programın ölçütleri"
          storageKey="tesvik.kosgeb-olcutler"
          data={assessment.results}
          columns={COLUMNS}
          getRowId={({ id }) => id}
        />
      )}
      <Card title="Dosyadaki beyanlar" description="Girilmeyen beyan ölçütü sağlamış ya da bozmuş sayılmaz.">
        <FactList items={declaredBy(file)} />
      </Card>
    </div>
  );
}

/**
 * Null means not declared and gives false instead of a text, which keeps it distinct from a
 * declared "Hayır".
 */
const answer = (value: boolean | null) => value !== null && (value ? 'Evet' : 'Hayır');

/**
 * Builds the facts as label and value, where a missing declaration leaves a falsy value instead of
 * a text. As the labels are the keys, two equal labels would overwrite each other.
 */
function declaredBy(file: KosKart) {
  // Walks the known exceptions, so their order follows the label list, and a key in extraFacts
  // without a label is ignored.
  const exceptions = Object.entries(KOS_EXCEPTION_LABELS).flatMap(([key, label]) =>
    file.extraFacts[key] ? label : [],
  );
  // The juror score is compared with null because a score of 0 is a real answer and must show as
  // "0". The percentage is a string with a decimal point: "12.5" becomes "%12,5".
  return {
    Başvuru: file.appliedOn && formatDate(file.appliedOn),
    Kuruluş: file.foundedOn && formatDate(file.foundedOn),
    'KOBİ sınıfı': file.kobiClass && ENTERPRISE_SCALE_LABELS[file.kobiClass],
    'NACE kodu':
      file.naceCode && `${file.naceCode} (${file.naceVerified ? 'belgeyle doğrulandı' : 'doğrulanmadı'})`,
    'Ortaklık payı': file.partnershipPercent && `%${file.partnershipPercent.replace('.', ',')}`,
    'Eğitim düzeyi': file.trainingLevel && KOS_TRAINING_LABELS[file.trainingLevel],
    'Jüri puanı': file.jurorScore !== null && String(file.jurorScore),
    [KOS_FACT_LABELS.entrepreneurWomanOrYoung]: answer(file.entrepreneurWomanOrYoung),
    [KOS_FACT_LABELS.technoBadge]: answer(file.technoBadge),
    [KOS_FACT_LABELS.fastGrowth]: answer(file.fastGrowth),
    [KOS_FACT_LABELS.equityPositive]: answer(file.equityPositive),
    [KOS_FACT_LABELS.profitAnyPositive]: answer(file.profitAnyPositive),
    [KOS_FACT_LABELS.kosgebRecordActive]: answer(file.kosgebRecordActive),
    [KOS_FACT_LABELS.industryRegistry]: answer(file.industryRegistry),
    [KOS_FACT_LABELS.assessmentReportDone]: answer(file.assessmentReportDone),
    Muafiyetler: exceptions.join(', '),
  };
}
