/*
 * Draws the two read-only cards of the check screen: what was read from a declaration, and what
 * the evaluation decided. Verdicts, sums and deadlines arrive ready in the data; the code here
 * only selects, orders and words them. Buttons and the confirmation box are passed in by the
 * caller, so these cards change no state themselves.
 */
import type { ReactNode } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Teblig49Sonuc } from '#shared/contracts/uyum/teblig49-records.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { FigureCell, FigureTable } from '../../analiz/frame/figure-table.tsx';
import { SmallList } from '../testler/parts.tsx';
import type { CheckState } from './check-state.ts';
import { deadlineText, Notlar } from './parts.tsx';

export function OkumaOzeti({
  origin: { pdf, kimlik, okumaNotlari },
  children,
}: Pick<CheckState, 'origin'> & { children: ReactNode }) {
  // An origin without reading notes gives three empty lists, so the card still renders with its
  // heading and children.
  const { uyarilar = [], saglamalar = [], bilinmeyenler = [] } = okumaNotlari ?? {};
  // Missing parts are filtered out before joining, so an origin with only a file name shows no
  // stray separators. Whether a section total agrees is taken from `ok`; the two amounts are
  // printed beside it and not compared again.
  return (
    <Card
      title="Okuma özeti"
      description={[pdf?.dosyaAdi, kimlik?.unvan, kimlik?.vkn, kimlik?.donem].filter(Boolean).join(' · ')}
    >
      {uyarilar.map(
        eachText((warning, key) => (
          <Notice key={key} tone="warning">
            {warning}
          </Notice>
        )),
      )}
      <SmallList
        lines={[
          ...saglamalar.map(
            ({ bolum, beklenenMinor, hesapMinor, ok }) =>
              `${bolum}: beyannamedeki toplam ${formatMoneyMinor(beklenenMinor)}, okunan ${formatMoneyMinor(hesapMinor)}; ${ok ? 'tutuyor' : 'tutmuyor'}.`,
          ),
          ...bilinmeyenler.map(
            ({ label, tutarMinor }) => `Tanınmayan satır: ${label}, ${formatMoneyMinor(tutarMinor)}`,
          ),
        ]}
      />
      {children}
    </Card>
  );
}

/**
 * The props are typed from an entry of `mustakil`, but the same row also draws `diger` and
 * `uygulamalar`. Entries of the three lists must therefore keep a common shape.
 */
function KalemSatiri({
  ad,
  mevzuat,
  tutarMinor,
  zorunlu,
  gerekce,
}: NonNullable<Teblig49Sonuc['sonuc']>['mustakil'][number]) {
  return (
    <li className="flex items-start gap-3 py-2">
      <div className="flex-1">
        {ad} ({mevzuat})<p className="text-muted text-xs">{gerekce}</p>
      </div>
      <span className="whitespace-nowrap tabular-nums">{formatMoneyMinor(tutarMinor)}</span>
      {zorunlu ? (
        <StatusBadge tone="danger" label="Tasdik zorunlu" />
      ) : (
        <StatusBadge label="İhtiyari" description="Tasdik zorunlu değil; ihtiyari tasdik mümkün." />
      )}
    </li>
  );
}

export function SonucRaporu({
  result,
  stale,
  actions,
}: {
  result: Teblig49Sonuc;
  stale: boolean;
  actions: ReactNode;
}) {
  // `sonuc` can be null. In that case the item list is left out, while the summary sentence,
  // warnings, threshold checks, deadlines and penalty still appear.
  const { sonuc, sureler, ceza } = result;
  // The optional chain yields undefined for a null `sonuc`, and the fallback turns that into an
  // empty list that can be spread below.
  const outside =
    sonuc?.kapsamDisi.map(({ ad, tutarMinor }) => `Kapsam dışı: ${ad}, ${formatMoneyMinor(tutarMinor)}`) ??
    [];
  // A stale result stays visible under a warning instead of vanishing. The three item lists are
  // joined into one, so item ids must be unique across them. `asildi` has three values: true
  // prints "Aşıldı", false prints "Aşılmadı", and null leaves the cell blank because React renders
  // nothing for false. Of the `bentler` only the triggered ones are listed, followed by the
  // out-of-scope items.
  return (
    <Card title={`${result.turAd} ${result.yil}: sonuç`} actions={actions} className="grid-cols-1">
      {stale && (
        <Notice tone="warning">Girdiler değişti; bu sonuç öncekilere aittir. Yeniden değerlendirin.</Notice>
      )}
      <p className="font-medium">{result.sonucCumlesi}</p>
      {result.uyarilar.map(
        eachText((warning, key) => (
          <Notice key={key} tone="warning" collapsible>
            {warning}
          </Notice>
        )),
      )}
      {sonuc && (
        <ul className="divide-y text-sm">
          {[...sonuc.mustakil, ...sonuc.diger, ...sonuc.uygulamalar].map((item) => (
            <KalemSatiri key={item.id} {...item} />
          ))}
        </ul>
      )}
      <FigureTable caption="Eşik kontrolleri" headers={['Kontrol', 'Tutar', 'Eşik', 'Sonuç']}>
        {result.kontroller.map(({ anahtar, baslik, tutar, esik, asildi }) => (
          <tr key={anahtar}>
            <th scope="row">{baslik}</th>
            <FigureCell value={tutar} />
            <FigureCell value={esik} />
            <td>{asildi !== null && (asildi ? 'Aşıldı' : 'Aşılmadı')}</td>
          </tr>
        ))}
      </FigureTable>
      <SmallList
        lines={[
          ...result.bentler
            .filter(({ tetiklendi }) => tetiklendi)
            .map(({ madde, baslik }) => `${madde}: ${baslik}`),
          ...outside,
        ]}
      />
      <FactList
        items={{
          'Beyannamenin son günü': deadlineText(sureler.beyannameSonGunu),
          'Tasdik raporunun son günü': deadlineText(sureler.uygulananSonGun),
          'Ceza, alt sınır': <Figure value={ceza.alt} align="left" />,
          'Ceza, üst sınır': <Figure value={ceza.ust} align="left" />,
        }}
      />
      <p className="text-muted text-xs">{sureler.not}</p>
      <Ayrinti baslik="Yasal notlar">
        <Notlar notes={result.yasalNotlar} />
      </Ayrinti>
    </Card>
  );
}
