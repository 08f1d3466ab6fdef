/*
 * Loads one process and shows it as a card: progress per area, the table of steps, the questions
 * about continuing incentives and the wizard's answers. One form drawer serves the process, its
 * steps and its questions, and one dialog serves completion. What the user may change follows from
 * the missing permission, the archived status and the ended phase, which are turned into messages
 * once the data has arrived.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { ProgressLine } from '#kit/fields/progress-line.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { KurulusDetayView } from '#shared/contracts/tesvik/kurulus/processes.ts';
import { KURULUS_STEP_VERDICT_LABELS } from '#shared/tesvik/kurulus/evaluate.ts';
import { isRunningPhase } from '#shared/tesvik/kurulus/vocabulary.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { useProcessActions } from './process-actions.tsx';
import { devamForm, processForm, stepForm } from './step-forms.ts';

type Step = KurulusDetayView['steps'][number];
type Question = KurulusDetayView['devam'][number];

/**
 * Keyed by plain string, so the compiler does not report a verdict that is missing here; a new one
 * has to be added by hand to get a tone.
 */
const STEP_TONES: Readonly<Record<string, Tone>> = {
  belgeli: 'success',
  uygulanmaz: 'neutral',
  belge_eksik: 'warning',
  neden_eksik: 'warning',
  suruyor: 'info',
  acik: 'info',
};
/**
 * Also keyed by plain string. The result cell looks the tone up itself, so a verdict without an
 * entry gives its badge an undefined tone.
 */
const QUESTION_TONES: Readonly<Record<string, Tone>> = {
  devam_belgeli: 'success',
  sona_erer: 'danger',
  yanitlanmadi: 'info',
  bilinmiyor: 'warning',
  belge_bekliyor: 'warning',
  yeni_gerekli: 'warning',
};

const step = columnsOf<Step>();
/**
 * The last column prefers the evidence reference and turns to the note only when the reference is
 * null or undefined, so a step with both shows just the reference.
 */
const STEP_COLUMNS = [
  step.text('Alan', ({ areaTitle }) => areaTitle),
  {
    ...step.text('Adım', ({ record }) => record.title, { wrap: true, alwaysShown: true }),
    // Replaces only what is drawn and adds the detail as hover text; the column's own accessor
    // still returns the plain title.
    cell: ({ record, detail }: Step) => (
      <span title={detail} className="font-medium">
        {record.title}
      </span>
    ),
  },
  step.status(KURULUS_STEP_VERDICT_LABELS, ({ verdict }) => verdict, 'Durum', STEP_TONES),
  step.date('Tarih', ({ record }) => record.doneOn, { givesWay: true }),
  step.text('Dayanak ya da neden', ({ record }) => record.evidenceRef ?? record.note, { givesWay: true }),
];

const question = columnsOf<Question>();
const QUESTION_COLUMNS = [
  {
    ...question.text('Teşvik', ({ title }) => title),
    // The title links to the page of the incentive, while the accessor above keeps giving plain
    // text.
    cell: ({ title, route }: Question) => <ArrowLink link={{ path: route }}>{title}</ArrowLink>,
  },
  {
    ...question.text('Sonuç', ({ verdictLabel }) => verdictLabel),
    // The badge is built by hand because the label arrives with each row, whereas the status
    // column of the steps takes its labels from a table.
    cell: ({ verdict, verdictLabel }: Question) => (
      <StatusBadge label={verdictLabel} tone={QUESTION_TONES[verdict]} />
    ),
    meta: { givesWay: false },
  },
  question.text('Açıklama', ({ message }) => message, { wrap: true }),
  question.money('Devreden tutar', ({ record }) => record.carriedMinor, { givesWay: true }),
];

interface Props {
  id: string;
  /**
   * Used together with the id to load the process, and also as the one company the tables here may
   * export.
   */
  companyId: string;
}

/** One process: what is open, each step with its document, and the incentives that must go on. */
export function ProcessDetail({ id, companyId }: Props) {
  // This hook and the three after it must run before the early returns below, because React needs
  // the same hooks in the same order on each render.
  const query = useApiQuery('kurulus.detay', { id, companyId });
  const { reasonFor } = usePermission();
  const form = useContractForm();
  const actions = useProcessActions();
  const { data: view, error } = query;
  // Checked before the data, so a failed load shows the notice with its retry even if an earlier
  // answer is still held.
  if (error) return <QueryErrorNotice error={error} what="Süreç" onRetry={() => void query.refetch()} />;
  if (!view) return <Skeleton className="h-64" />;

  const { process, areas, answers } = view;
  // Null means the phase allows changes; otherwise the text doubles as the reason shown on
  // disabled controls and as the flag that hides the completion button.
  const frozen = isRunningPhase(process.phase) ? null : 'Sona ermiş süreç değiştirilemez; önce yeniden açın.';
  const archived = process.status === 'arsiv' ? 'Arşivdeki süreci önce yeniden etkinleştirin.' : null;
  // The first obstacle wins: permission, then archive, then phase. An archived process that has
  // also ended tells the user to reactivate it first, which matches the menu, where reopening is
  // offered only after that. The edit button leaves out the permission part because it passes its
  // permission to ActionButton itself.
  const writeReason = reasonFor('edit', 'tesvik') ?? archived ?? frozen;
  // Spread into both tables, so an export from either is tied to the company of this process and
  // not to the one in scope.
  const company = { exportable: true, exportCompanyIds: [companyId] };
  // While the process runs, the completion button is shown, and if it cannot be completed yet the
  // joined blockers become the reason. An area with 3 of 4 steps closed passes 0.75 to its
  // progress line. When writing is barred, opening a row does nothing, but its menu entry stays
  // visible with the reason. Answers are keyed by label, so two with the same label would show
  // only the later one. The drawer and the dialog must stay in the tree, or the open and ask calls
  // above would show nothing.
  return (
    <Card
      title={process.title}
      description={`${view.companyName} · ${view.kindLabel} · ${view.phaseLabel}. ${view.headline}`}
      actions={
        <>
          <ActionButton
            variant="outline"
            permission="edit"
            module="tesvik"
            disabledReason={archived ?? frozen}
            onClick={() => form.open(processForm(process))}
          >
            Düzenle
          </ActionButton>
          {!frozen && (
            <ActionButton
              permission="edit"
              module="tesvik"
              disabledReason={archived ?? (view.canComplete ? null : view.blockers.join(' '))}
              onClick={() => actions.ask({ process, step: 'tamamla' })}
            >
              Süreci tamamla
            </ActionButton>
          )}
        </>
      }
    >
      <NoteList notes={view.attention} tone="warning" />
      <div className="grid gap-x-6 gap-y-3 sm:grid-cols-2 lg:grid-cols-3">
        {areas.map(({ area, title, total, closed }) => (
          <ProgressLine key={area} label={`${title} (${closed}/${total})`} value={closed / total} />
        ))}
      </div>
      <DataTable
        {...company}
        caption="Kontrol adımları"
        storageKey="tesvik.kurulus-adimlari"
        data={view.steps}
        columns={STEP_COLUMNS}
        getRowId={({ record }) => record.id}
        onRowOpen={writeReason ? undefined : (row) => form.open(stepForm(row))}
        rowActions={(row) => [
          { label: 'Adımı kaydet', disabledReason: writeReason, onSelect: () => form.open(stepForm(row)) },
        ]}
      />
      {view.devam.length > 0 && (
        <DataTable
          {...company}
          caption="Teşvik devamı soruları"
          storageKey="tesvik.kurulus-devam"
          data={view.devam}
          columns={QUESTION_COLUMNS}
          getRowId={({ record }) => record.id}
          onRowOpen={writeReason ? undefined : (row) => form.open(devamForm(row))}
          rowActions={(row) => [
            { label: 'Yanıtla', disabledReason: writeReason, onSelect: () => form.open(devamForm(row)) },
          ]}
        />
      )}
      {(answers.length > 0 || process.note) && (
        <Ayrinti baslik="Sihirbaz yanıtları">
          <FactList
            items={{
              ...Object.fromEntries(answers.map(({ label, value }) => [label, value])),
              Not: process.note,
            }}
          />
        </Ayrinti>
      )}
      <Disclaimer text={view.disclaimer} />
      {form.drawer}
      {actions.dialog}
    </Card>
  );
}
