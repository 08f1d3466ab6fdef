/*
 * Shows how the journal compares with the trial balance: a badge for the overall state, then
 * warnings, the differences in figures and the accounts whose totals differ. All of it comes ready
 * in one record, and nothing is compared or added up here. Warnings and the account table appear
 * only when they have entries, while the badge and the figures are always there.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { ConsistencyRecord, ConsistencyState } from '#shared/contracts/belge/yevmiye-denetim.ts';
import { FigureRows } from '../defter/figure-rows.tsx';
import { useExportScope } from '../frame/export-scope.ts';
import { moneyColumn } from './money-column.tsx';

/**
 * A check that couldn't be made has its own look, so it reads neither as a match nor as a
 * difference.
 */
const STATE_LOOK: Readonly<Record<ConsistencyState, { label: string; tone: Tone }>> = {
  tutarli: { label: 'Tutarlı', tone: 'success' },
  fark_var: { label: 'Fark var', tone: 'danger' },
  denetlenemedi: { label: 'Denetlenemedi', tone: 'warning' },
};

type Account = ConsistencyRecord['farkliHesaplar'][number];

/**
 * Journal and trial balance stand side by side, first for debit and then for credit, so that a
 * reader sees on which side the difference arises. The amounts come as decimal text, hence
 * moneyColumn.
 */
const COLUMNS: readonly DataColumn<Account>[] = [
  { id: 'kod', header: 'Ana hesap', accessorFn: ({ kod }) => kod },
  moneyColumn('yevmiyeBorc', 'Yevmiye borç', ({ yevmiyeBorc }) => yevmiyeBorc),
  moneyColumn('mizanBorc', 'Mizan borç', ({ mizanBorc }) => mizanBorc),
  moneyColumn('yevmiyeAlacak', 'Yevmiye alacak', ({ yevmiyeAlacak }) => yevmiyeAlacak),
  moneyColumn('mizanAlacak', 'Mizan alacak', ({ mizanAlacak }) => mizanAlacak),
  moneyColumn('fark', 'Fark', ({ fark }) => fark),
];

export function TutarlilikSekmesi({ tutarlilik }: { tutarlilik: ConsistencyRecord }) {
  // Called up here and not inside the table's props: the table is rendered conditionally, and
  // React needs the same hooks in the same order on every render.
  const scope = useExportScope();
  // The number of differing accounts among the figures is a field of the record, not the length of
  // this list.
  const { durum, uyarilar, farkliHesaplar } = tutarlilik;
  return (
    <div className="grid min-w-0 gap-4">
      <div>
        <StatusBadge {...STATE_LOOK[durum]} />
      </div>
      {uyarilar.length > 0 && (
        <Notice tone="warning">
          <BulletList items={uyarilar} emptyText="" />
        </Notice>
      )}
      <FigureRows
        title="Yevmiye ile mizanın karşılaştırması"
        rows={[
          { label: 'Borç toplamı farkı', value: tutarlilik.borcFarki },
          { label: 'Alacak toplamı farkı', value: tutarlilik.alacakFarki },
          { label: 'Kaynak satır farkı', value: tutarlilik.kaynakSatirFarki },
          { label: 'Dengesiz fiş', value: tutarlilik.dengesizFisSayisi },
          { label: 'Farklı ana hesap', value: tutarlilik.farkliHesapSayisi },
        ]}
      />
      {farkliHesaplar.length > 0 && (
        <DataTable
          caption="Toplamı farklı ana hesaplar"
          storageKey="analiz.yevmiye-farkli-hesaplar"
          {...scope}
          data={farkliHesaplar}
          columns={COLUMNS}
          getRowId={({ kod }) => kod}
        />
      )}
    </div>
  );
}
