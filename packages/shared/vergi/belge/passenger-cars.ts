/*
 * Lays out the passenger car part of a tax report, car by car in the order of the result. Each car
 * gives its acquisition summary, depreciation schedule, comparison of options, sale result and
 * proposed journal entries, and whatever it lacks is skipped. The sections are one flat list, so
 * the car's name in a heading is what tells the cars apart.
 */
import type { ReportSection, TableSection } from '../../rapor/document.ts';
import { formatDateTR } from '../../text/dates.ts';
import type { BinekEkDto } from '../hesap/transfer.ts';
import type { JournalEntryProposal } from '../yevmiye/proposal.ts';
import { kalemBolumu, tabloBolumu } from './sections.ts';

export function binekBolumleri({ araclar, yevmiyeNotu }: BinekEkDto): ReportSection[] {
  const sections = araclar.flatMap(aracBolumleri);
  // The note on journal entries holds for all cars, so it is added once at the end, and only if at
  // least one car has an entry.
  if (araclar.some(({ yevmiye }) => yevmiye.length))
    sections.push({
      type: 'warning',
      level: 'uyari',
      title: 'Yevmiye maddeleri hakkında',
      messages: [yevmiyeNotu],
    });
  return sections;
}

function aracBolumleri({
  ad,
  ozet,
  takvim,
  karsilastirma,
  satis,
  yevmiye,
}: BinekEkDto['araclar'][number]): ReportSection[] {
  const sections: ReportSection[] = [];
  // A car that isn't treated as owned comes with an empty summary and nulls for the next three
  // parts, which leaves only its journal entries to show.
  if (ozet.length) sections.push(kalemBolumu(`İktisap özeti — ${ad}`, ozet));
  if (takvim)
    sections.push(
      tabloBolumu(
        takvim,
        'Hadler iktisap yılının Parametreler sürümünden; 311 Seri No.lu GVGT md. 15, VUK md. 320/2.',
      ),
    );
  if (karsilastirma)
    sections.push(
      { type: 'paragraph', heading: `Seçenek karşılaştırması — ${ad}`, text: karsilastirma.cumle },
      tabloBolumu(
        karsilastirma.tablo,
        'GVK md. 40/1 ve 40/7; aynı aracın iki seçenekle faydalı ömür boyunca hesabı.',
      ),
    );
  if (satis)
    sections.push(kalemBolumu(`Satış sonucu — ${ad}`, satis.kalemler), {
      type: 'warning',
      level: 'bilgi',
      title: 'Satışta dikkat edilecekler',
      messages: satis.notlar,
    });
  return [...sections, ...yevmiye.map(maddeBolumu)];
}

/**
 * One table for each proposed entry. A line's note is joined to the account name because there is
 * no column for it; date, description, warnings and legal basis run together as the text under the
 * table.
 */
const maddeBolumu = ({
  title,
  date,
  description,
  basis,
  lines,
  warnings = [],
}: JournalEntryProposal): TableSection => ({
  type: 'table',
  heading: `Önerilen yevmiye maddesi — ${title}`,
  columns: [
    { key: 'account', label: 'Hesap', type: 'metin', weight: 1 },
    { key: 'name', label: 'Hesap adı', type: 'metin', weight: 3 },
    { key: 'debit', label: 'Borç', type: 'para' },
    { key: 'credit', label: 'Alacak', type: 'para' },
  ],
  rows: lines.map(({ account, name, note, debit, credit }) => ({
    account,
    name: note ? `${name} — ${note}` : name,
    debit,
    credit,
  })),
  source: [
    ...(date ? [`Kayıt tarihi ${formatDateTR(date)}.`] : []),
    description,
    ...warnings,
    `Dayanak: ${basis}`,
  ].join(' '),
});
