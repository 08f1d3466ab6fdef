/*
 * Shows the programme context of a support file as a card: facts, a warning about its source,
 * deadlines and required papers. It only displays what the contract delivers and computes no state
 * of its own. The label and column tables are built once when the module loads and then shared by
 * each render. Without a programme the card explains how to link one.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { ProgramBaglami } from '#shared/contracts/tesvik/dosya/shared-parts.ts';
import { DOC_PHASE_LABELS, DOC_REQUIREMENT_LABELS } from '#shared/tesvik/destek/catalogue.ts';

/**
 * Both row types are drawn from the contract's arrays, so the columns below follow its shape.
 */
type Deadline = ProgramBaglami['deadlines'][number];
type Paper = ProgramBaglami['documents'][number];

/**
 * Keyed by the contract's state type: a state added there fails to compile until it has a label
 * here and a tone in the next table.
 */
const DEADLINE_LABELS: Readonly<Record<Deadline['state'], string>> = {
  tamamlandi: 'Yapıldı',
  gec_tamamlandi: 'Geç yapıldı',
  gecti: 'Geçti',
  bekliyor: 'Bekliyor',
};
/**
 * Being done late is a warning and not a success, and only a deadline that passed undone gets the
 * danger tone.
 */
const DEADLINE_TONES: Readonly<Record<Deadline['state'], Tone>> = {
  tamamlandi: 'success',
  gec_tamamlandi: 'warning',
  gecti: 'danger',
  bekliyor: 'info',
};

const ofDeadline = columnsOf<Deadline>();
/**
 * Created outside the component so that the table gets the same array at each render. The status
 * column takes both lookups, the label and the tone, from the one state value. Rows are identified
 * by their kind, so a list must not hold two deadlines of the same kind.
 */
const DEADLINE_COLUMNS = [
  ofDeadline.text('Son tarih', ({ label }) => label),
  ofDeadline.date('Tarih', ({ dueOn }) => dueOn),
  ofDeadline.date('Yapıldığı gün', ({ doneOn }) => doneOn),
  ofDeadline.status(DEADLINE_LABELS, ({ state }) => state, 'Durum', DEADLINE_TONES),
];

const ofPaper = columnsOf<Paper>();
/**
 * Phase and requirement are stored as codes and shown through the shared catalogue labels. The
 * papers have ids of their own, which serve as row ids.
 */
const PAPER_COLUMNS = [
  ofPaper.text('Belge', ({ label }) => label, { wrap: true }),
  ofPaper.text('Aşama', ({ phase }) => DOC_PHASE_LABELS[phase]),
  ofPaper.text('Gereklilik', ({ requirement }) => DOC_REQUIREMENT_LABELS[requirement]),
  ofPaper.text('Koşul', ({ conditionText }) => conditionText, { givesWay: true }),
  ofPaper.text('Şablon sürümü', ({ templateVersion }) => templateVersion, { givesWay: true }),
];

/** What the catalogue says of a support file's programme, and how far it can be relied on. */
export function ProgramBaglamiKarti({ program }: { program: ProgramBaglami | null }) {
  // Returning here lets the rest of the component read program without null checks.
  if (!program)
    return (
      <Card title="Program kartı">
        <p className="text-muted text-sm">
          Dosya bir program kartına bağlı değil. Dosyayı düzenleyip programını seçin; belgeler, son tarihler
          ve gider sınıfları oradan gelir.
        </p>
      </Card>
    );
  // The warning appears for any sourceState other than kaynak_dogrulandi, listing missingSources
  // by comma; with a confirmed source the note list is empty. Each table is left out altogether
  // when its list is empty, so no bare caption remains.
  const { state, missingSources, deadlines, documents } = program;
  return (
    <Card
      title={`${program.programCode} · ${program.programName}`}
      description={state.reason}
      actions={<StatusBadge label={state.label} tone={state.tone} />}
    >
      <FactList
        items={{
          Kurum: program.institution,
          Sürüm: program.versionLabel,
          'Destek türü': program.benefitNature,
          'Gider sınıfları': program.expenseClasses.join(', '),
          'Resmî sayfa': program.officialUrl,
        }}
      />
      <NoteList
        tone="warning"
        notes={
          program.sourceState === 'kaynak_dogrulandi'
            ? []
            : [`Kaynak doğrulanamadı: ${missingSources.join(', ')}. Tarih ve oran kullanılmaz.`]
        }
      />
      {deadlines.length > 0 && (
        <DataTable
          caption="Çağrının son tarihleri"
          storageKey="tesvik.program-son-tarihleri"
          data={deadlines}
          columns={DEADLINE_COLUMNS}
          getRowId={({ kind }) => kind}
        />
      )}
      {documents.length > 0 && (
        <DataTable
          caption="İstenen belgeler"
          storageKey="tesvik.program-belgeleri"
          data={documents}
          columns={PAPER_COLUMNS}
          getRowId={({ id }) => id}
        />
      )}
    </Card>
  );
}
