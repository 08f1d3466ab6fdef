/*
 * Shows the saved stamp duty evaluations of one company in a table, with a headline above and open
 * points below. The query answers with all of these together, so they change as one when the
 * company or the archive toggle changes. The toggle's state and the opening of a record belong to
 * the parent, while archiving and reactivating run through the shared status hook.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { DamgaItem } from '#shared/contracts/tesvik/istisna/damga.ts';
import { DAMGA_VERDICT_LABELS } from '#shared/tesvik/istisna/damga/result.ts';
import { DAMGA_DOC_LABELS } from '#shared/tesvik/veri/stamp-duty-kinds.ts';
import { useIstisnaStatusChange } from '../frame.tsx';
import { DAMGA_VERDICT_TONES } from './result.tsx';

const ofItem = columnsOf<DamgaItem>();
/**
 * Built once outside the component, so the table gets the same array on each render. Both tax
 * figures come from the record's snapshot; where there is none, the accessor gives undefined.
 */
const COLUMNS = [
  ofItem.text('Belge', ({ title }) => title, { givesWay: false }),
  ofItem.text('Türü', ({ docKind }) => DAMGA_DOC_LABELS[docKind], { givesWay: true }),
  ofItem.date('Tarih', ({ docDate }) => docDate),
  ofItem.status(DAMGA_VERDICT_LABELS, ({ basisVerdict }) => basisVerdict, 'İstisna', DAMGA_VERDICT_TONES),
  ofItem.figure('İstisnasız vergi', ({ snapshot }) => snapshot?.taxBeforeExemption, { givesWay: true }),
  ofItem.figure('Ödenecek vergi', ({ snapshot }) => snapshot?.taxPayable),
  ofItem.money('Harç', ({ feeMinor }) => feeMinor),
  ofItem.text('Karşı taraf', ({ partyName }) => partyName, { givesWay: true }),
  ofItem.text('Proje', ({ projectLabel }) => projectLabel, { givesWay: true }),
];

interface Props {
  companyId: string;
  archived: boolean;
  onArchivedChange(archived: boolean): void;
  /**
   * Called for active records only. The row menu disables its entry for an archived one and names
   * the reason, and opening the row itself checks the status again.
   */
  onOpen(item: DamgaItem): void;
}

export function DamgaRecords({ companyId, archived, onArchivedChange, onOpen }: Props) {
  // The toggle is part of the payload, so switching it asks for another list instead of filtering
  // the loaded one.
  const query = useApiQuery('istisna.damgaKayitlari', { companyId, includeArchived: archived });
  const status = useIstisnaStatusChange();
  // Undefined until data has arrived. The headline and the cards wait for it, while the table is
  // rendered from the start and takes its state from the query.
  const list = query.data;
  // The dialog is rendered once for the whole table. A row's action only calls ask, so without
  // this element the user would have nowhere to give the reason.
  return (
    <div className="grid grid-cols-1 gap-4">
      {list && <p className="font-medium">{list.headline}</p>}
      <DataTable
        {...tabloDurumu(query)}
        caption="Kayıtlı değerlendirmeler"
        storageKey="tesvik.istisna-damga"
        data={list?.items}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        exportCompanyIds={[companyId]}
        toolbar={<ArchiveToggle checked={archived} onChange={onArchivedChange} />}
        rowActions={(item) => [
          {
            label: 'Formda aç',
            disabledReason:
              item.status === 'arsiv' ? 'Arşivdeki kayıt önce yeniden etkinleştirilmelidir.' : null,
            onSelect: () => onOpen(item),
          },
          status.action({ record: item, companyId, target: 'damga', label: item.title }),
        ]}
        onRowOpen={(item) => item.status === 'aktif' && onOpen(item)}
        emptyState={
          <EmptyState
            compact
            title="Henüz kayıt yok"
            description="Değerlendirme sekmesinde bir kâğıdı hesaplayıp kaydedin."
          />
        }
      />
      {list && list.items.length > 0 && (
        <div className="grid items-start gap-4 lg:grid-cols-2">
          <Card title="Dikkat edilecekler">
            <BulletList items={list.attention} emptyText="Açık bir uyarı görünmüyor." />
          </Card>
          <Card title="Sonraki adımlar">
            <BulletList items={list.next} emptyText="Bekleyen adım yok." />
          </Card>
        </div>
      )}
      {status.dialog}
    </div>
  );
}
