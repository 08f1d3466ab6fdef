/*
 * Lists a company's customs files in a table, with the points to watch and the next steps on two
 * cards below it. One query, which follows the archive toggle, supplies the headline, the rows,
 * both cards and the document types and roles that the file form needs. Opening a file only
 * reports its id to the parent; creating and editing go through the shared record actions with a
 * form built here.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { RecordSection } from '#kit/record/record-section.tsx';
import type { RecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { GumrukFileList } from '#shared/contracts/tesvik/istisna/gumruk.ts';
import type { IstisnaTarget } from '#shared/tesvik/istisna/catalogue.ts';
import { DOCUMENT_STATE_LABELS } from '#shared/tesvik/istisna/gumruk/evaluation.ts';
import { GUMRUK_FILE_STATUS_LABELS } from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { fileForm } from './forms.ts';
import { DOCUMENT_STATE_TONES } from './sections.ts';

/**
 * The file itself is nested under one key, beside the document state, the open stage and the
 * counts, so each reader has to unpack it first.
 */
type Row = GumrukFileList['files'][number];

const of = columnsOf<Row>();
/**
 * Kept outside the component so that each render hands the table the same array.
 */
const COLUMNS = [
  {
    id: 'Dosya',
    header: 'Dosya',
    // Gives the table one plain text for the cell, such as "G-12 · Mikroskop", while the cell
    // itself shows the code with the title on a smaller line below.
    accessorFn: ({ file }: Row) => `${file.code} · ${file.title}`,
    cell: ({ file }: Row) => (
      <>
        {file.code}
        <span className="block text-muted text-xs">{file.title}</span>
      </>
    ),
    meta: { maxWidth: '18rem', wrap: true },
  },
  of.text('Durum', ({ file }) => GUMRUK_FILE_STATUS_LABELS[file.fileStatus], { givesWay: true }),
  of.status(DOCUMENT_STATE_LABELS, ({ docState }) => docState, 'Muafiyet belgesi', DOCUMENT_STATE_TONES),
  of.count('Kalem', ({ itemCount }) => itemCount, { givesWay: true }),
  of.count('Beyanname', ({ declarationCount }) => declarationCount, { givesWay: true }),
  of.count('Engel', ({ blockerCount }) => blockerCount),
  of.count('Uyarı', ({ warningCount }) => warningCount),
  of.text('İlk eksik aşama', ({ openStage }) => openStage, { givesWay: true }),
  of.text('Proje', ({ file }) => file.projectLabel, { givesWay: true }),
];

interface Props {
  companyId: string;
  archived: boolean;
  onArchivedChange(archived: boolean): void;
  onOpen(fileId: string): void;
  actions: RecordActions<IstisnaTarget>;
}

/** A company's customs exemption files, and what they ask. */
export function FileList({ companyId, archived, onArchivedChange, onOpen, actions }: Props) {
  // The archive flag is part of the query's input, so switching the toggle asks for another list
  // instead of filtering the loaded one.
  const query = useApiQuery('istisna.gumrukDosyalari', { companyId, includeArchived: archived });
  const { data: context } = useApiQuery('istisna.baglam', { companyId });
  const list = query.data;
  // Builds the edit form when given a file and the opening form without one. It throws while the
  // list is unread, so the add button checks the list first; row actions come from loaded rows and
  // already have it. Missing context isn't an error: the form then gets an empty project list.
  const form = (file?: Row['file']) => {
    if (!list) throw new Error('Dosya listesi henüz okunmadı.');
    return fileForm(companyId, list, context?.projects ?? [], file);
  };
  // The record actions get the nested file lifted to the top level with the company's id added.
  // The two cards appear only when there is at least one file, so an empty list shows just the
  // invitation to open one.
  return (
    <div className="grid grid-cols-1 gap-4">
      {list && <p className="font-medium">{list.headline}</p>}
      <RecordSection
        module="tesvik"
        title="Gümrük dosyaları"
        storageKey="tesvik.gumruk-dosyalari"
        query={query}
        data={list?.files}
        columns={COLUMNS}
        recordOf={({ file }) => ({ ...file, companyId })}
        add={{ label: 'Dosya aç', run: () => list && actions.open(form()) }}
        empty="Araştırma projesi için muafiyetle ithal edilecek eşyanın dosyasını açın."
        toolbar={<ArchiveToggle checked={archived} onChange={onArchivedChange} />}
        onRowOpen={({ file }) => onOpen(file.id)}
        rowActions={({ file }) => [
          { label: 'Dosyaya git', onSelect: () => onOpen(file.id) },
          actions.formAction<Row>('Düzenle', file, () => form(file)),
          actions.statusAction<Row>({ ...file, companyId }, 'dosya', `Gümrük dosyası "${file.code}"`),
        ]}
      />
      {list && list.files.length > 0 && (
        <div className="grid items-start gap-4 lg:grid-cols-2">
          <Card title="Dikkat edilecekler">
            <BulletList items={list.attention} emptyText="Açık bir uyarı görünmüyor." />
          </Card>
          <Card title="Sonraki adımlar">
            <BulletList items={list.next} emptyText="Bekleyen adım yok." />
          </Card>
        </div>
      )}
    </div>
  );
}
