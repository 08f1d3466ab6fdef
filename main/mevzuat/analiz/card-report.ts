/*
 * Turns a change card into report text: a short name for what it amends, and a section of labelled
 * items for the rest. The items are first listed in full, with null for what a card lacks, and the
 * nulls are dropped at the end, so the labels keep one order on all cards.
 */
import type { KartDto } from '#shared/contracts/mevzuat/kart.ts';
import { farkKesiti } from '#shared/mevzuat/kart/kesit.ts';
import type { ReportItem, ReportSection } from '#shared/rapor/document.ts';
import { formatDate } from '#shared/text/dates.ts';

/** What a card changes. */
export const hedefMetniOf = ({ hedef: target, konumEtiketi }: KartDto): string =>
  [
    target && [target.no && `${target.no} sayılı`, target.ad ?? target.turAdi].filter(Boolean).join(' '),
    konumEtiketi,
  ]
    .filter(Boolean)
    .join(' · ') || 'Hedefi belirlenemedi';

const yururlukOf = ({ yururlukTarihi, yururlukNotu }: KartDto): string =>
  [yururlukTarihi && formatDate(yururlukTarihi), yururlukNotu].filter(Boolean).join(' — ');

/** The change itself; the whole article is in its card. */
function metinleri(card: KartDto): ReportItem[] {
  const { fark, eskiIbare, yeniIbare, yeniMetin } = card;
  // Without a diff, the replaced phrase stands against the new text, or against the new phrase
  // when `yeniMetin` is null.
  const [before, after] = fark.length
    ? [farkKesiti(fark, 'eski'), farkKesiti(fark, 'yeni')]
    : [eskiIbare, yeniMetin ?? yeniIbare];
  return [
    { label: 'Önceki hali', value: before || null },
    { label: card.yeniEtiketi, value: after || null },
  ];
}

/** All that a card says. `sayi` names its issue of the Gazette where a report has several. */
export function kartBolumu(card: KartDto, sayi?: string): ReportSection {
  // Only null is filtered out below, so joined values that may come out empty, such as the notes,
  // are turned into null here.
  const items: ReportItem[] = [
    { label: 'İşlem', value: card.islemAdi ?? 'Elle incelenecek' },
    { label: 'Yürürlük', value: yururlukOf(card) || null },
    ...(card.tur === 'elle' ? [{ label: 'Elle inceleme nedeni', value: card.elleNedeni }] : metinleri(card)),
    { label: 'Kaynak metin', value: card.kaynakMetin },
    { label: 'Önceki metnin durumu', value: [card.oncekiIletisi, ...card.oncekiNotlar].join(' ') },
    { label: 'Analiz notu', value: card.notlar.join(' ') || null },
    { label: 'İnceleme', value: card.incelemeDurumAdi },
    { label: 'Not', value: card.kullaniciNotu },
    { label: 'Açıklama', value: card.aciklama },
  ];
  // With atif 'MADDE 1' the heading ends in '(MADDE 1)', and with sayi '100' in '(100, MADDE 1)'.
  return {
    type: 'keyValue',
    heading: `${card.sira}. ${hedefMetniOf(card)} (${[sayi, card.atif].filter(Boolean).join(', ')})`,
    items: items.filter(({ value }) => value !== null),
  };
}
