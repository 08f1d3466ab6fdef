/*
 * Shows which legislation changed today and how many effects still wait to be confirmed. The
 * badges separate a day without changes from a day without a scan, and the list follows only when
 * there are items.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { Counts, Item, Items, Panel } from '../panel.tsx';

export function MevzuatBugunKarti({ card }: { card: OverviewSummary['mevzuatBugun'] }) {
  // The order of the tests matters. Found changes win, then a finished scan gives the green badge,
  // and without one the neutral badge appears: 0 changes with tarandi false must not read as "no
  // change today". The time of the last successful scan is independent of this and can be from an
  // earlier day.
  const { sonTarama, tarandi, degisiklikSayisi, acikEtki, items } = card;
  return (
    <Panel
      {...card}
      title="Bugünkü mevzuat değişiklikleri"
      description={
        sonTarama
          ? `Son başarılı mevzuat taraması: ${formatDateTime(sonTarama)}.`
          : 'Başarılı bir mevzuat taraması henüz yok.'
      }
      linkLabel="Mevzuat"
    >
      <Counts>
        {degisiklikSayisi > 0 ? (
          <StatusBadge tone="warning" label={`Bugün değişen: ${degisiklikSayisi}`} />
        ) : tarandi ? (
          <StatusBadge tone="success" label="Bugün değişiklik yok" />
        ) : (
          <StatusBadge tone="neutral" label="Tarama yapılmadı" />
        )}
        {acikEtki > 0 && <StatusBadge tone="info" label={`Doğrulanmayı bekleyen etki: ${acikEtki}`} />}
      </Counts>
      {items.length > 0 && (
        <Items testId="mevzuat-bugun-liste">
          {items.map(({ ad, belgeEtiketi, kaynak, kartSayisi, acikEtki: open }, index) => (
            <Item
              // biome-ignore lint/suspicious/noArrayIndexKey: one law may have several headings of the same words
              key={index}
              title={ad}
              details={[
                belgeEtiketi,
                kaynak === 'kart' && `${kartSayisi} değişiklik kartı`,
                open > 0 && `${open} açık etki`,
              ]}
            />
          ))}
        </Items>
      )}
    </Panel>
  );
}
