/*
 * Draws one page of rulings with its warnings, or an empty state when there are no rows. It holds
 * no state: a click on a title or a page change goes to the parent, which supplies the next
 * result. Warnings come first and are shown in both cases.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Pager } from '#kit/table/pager.tsx';
import type { OzelgeListesi } from '#shared/contracts/mevzuat/arastirma.ts';
import { formatDate } from '#shared/text/dates.ts';
import { VurguluMetin } from '../kit/vurgulu-metin.tsx';

interface Props {
  liste: OzelgeListesi;
  /**
   * Must be the page size that the list was requested with, because the offsets of the pager are
   * computed from it.
   */
  sayfaBoyutu: number;
  /**
   * Takes a page number counted from 1, whereas the pager counts rows from 0. With 20 rows a page,
   * page 3 starts at offset 40, and an offset of 60 from the pager becomes 60 / 20 + 1 = 4.
   */
  onSayfa(sayfa: number): void;
  onOpen(belgeId: string): void;
}

export function RulingList({ liste, sayfaBoyutu, onSayfa, onOpen }: Props) {
  // The page number comes from the response, not from the address, so the pager matches the rows
  // on display even if another page has been asked for since.
  const { satirlar, toplam, sayfa, uyarilar, ileti, secenekler } = liste;
  // When there are no rows, toplamOzelge decides the title: a count above zero means that the
  // filters match nothing, and zero means that the archive itself is empty. In each row, missing
  // parts of the detail line are dropped before joining, so no stray separators remain.
  return (
    <div className="grid gap-3">
      {uyarilar.map(
        eachText((text, key) => (
          <Notice key={key} tone="warning">
            {text}
          </Notice>
        )),
      )}
      {satirlar.length ? (
        <>
          <p className="text-muted text-sm">{ileti}</p>
          <ul className="grid divide-y rounded-lg border bg-surface">
            {satirlar.map((row) => (
              <li key={row.belgeId} className="grid gap-1 p-3 text-sm">
                <div className="flex flex-wrap items-start justify-between gap-2">
                  <button
                    type="button"
                    className="min-w-0 flex-1 rounded-sm text-left font-medium text-accent hover:underline"
                    onClick={() => onOpen(row.belgeId)}
                  >
                    {row.baslik}
                  </button>
                  {row.not && row.not.durum !== 'yok' && <StatusBadge label={row.not.durumAdi} tone="info" />}
                </div>
                <p className="text-muted text-xs">
                  {[
                    row.tarih ? formatDate(row.tarih) : 'Tarihi kayıtlı değil',
                    row.ozelgeNo,
                    row.kanunNo && `${row.kanunNo} sayılı Kanun`,
                    row.maddeler.length > 0 && `Atıflar: ${row.maddeler.join(', ')}`,
                  ]
                    .filter(Boolean)
                    .join(' · ')}
                </p>
                <p>
                  <VurguluMetin parcalar={row.alinti} basKesik={row.basKesik} sonKesik={row.sonKesik} />
                </p>
              </li>
            ))}
          </ul>
          <Pager
            offset={(sayfa - 1) * sayfaBoyutu}
            shown={satirlar.length}
            total={toplam}
            pageSize={sayfaBoyutu}
            onOffset={(offset) => onSayfa(offset / sayfaBoyutu + 1)}
          />
        </>
      ) : (
        <EmptyState
          compact
          title={secenekler.toplamOzelge ? 'Süzgeçlere uyan özelge yok' : 'Arşivde özelge yok'}
          description={ileti}
        />
      )}
    </div>
  );
}
