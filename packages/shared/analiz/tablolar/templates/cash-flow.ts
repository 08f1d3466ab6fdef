/*
 * Lays out the published cash flow statement as rows in print order. Opening cash, closing cash
 * and the change between them carry a bridge that says which figure fills them. The numbered
 * inflows and outflows have none, so this template names no source for their amounts.
 */
import { template } from './basis.ts';
import { numberedItems, templateRow } from './row.ts';

const INFLOWS = [
  'Satışlardan Elde Edilen Nakit',
  'Diğer Faaliyetlerden Olağan Gelir ve Kârlardan Dolayı Sağlanan Nakit',
  'Olağandışı Gelir ve Kârlardan Sağlanan Nakit',
  'Kısa Vadeli Yabancı Kaynaklardaki Artışlardan Sağlanan Nakit',
  'Uzun Vadeli Yabancı Kaynaklardaki Artışlardan Sağlanan Nakit',
  'Sermaye Artırımından Sağlanan Nakit',
  'Hisse Senedi İhraç Primlerinden Sağlanan Nakit',
  'Diğer Nakit Girişleri',
];

/**
 * Order matters, since the entries carry no numbers of their own. The eleven here match the range
 * 1–11 in the citation.
 */
const OUTFLOWS = [
  'Maliyetlerden Kaynaklanan Nakit Çıkışları',
  'Faaliyet Giderlerine İlişkin Nakit Çıkışları',
  'Diğer Faaliyetlerden Olağan Gider ve Zararlara İlişkin Nakit Çıkışları',
  'Finansman Giderlerinden Dolayı Nakit Çıkışı',
  'Olağandışı Gider ve Zararlardan Dolayı Nakit Çıkışı',
  'Duran Varlık Yatırımlarına İlişkin Nakit Çıkışları',
  'Kısa Vadeli Yabancı Kaynak Ödemeleri',
  'Uzun Vadeli Yabancı Kaynak Ödemeleri',
  'Ödenen Vergi ve Benzerleri',
  'Ödenen Temettüler',
  'Diğer Nakit Çıkışları',
];

/**
 * Outflows are marked as deductions item by item; the "(-)" in their heading is just text.
 */
export const MSUGT_CASHFLOW_TEMPLATE = template(
  [
    templateRow('A', 'Dönem Başı Nakit Mevcudu', { kind: 'aratoplam', bridge: { type: 'onceki-nakit' } }),
    templateRow('B', 'Dönem İçi Nakit Girişleri', { kind: 'bolum' }),
    ...numberedItems('B', INFLOWS),
    templateRow('C', 'Dönem İçi Nakit Çıkışları (-)', { kind: 'bolum' }),
    ...numberedItems('C', OUTFLOWS, { deduction: true }),
    templateRow('D', 'Dönem Sonu Nakit Mevcudu', { kind: 'aratoplam', bridge: { type: 'cari-nakit' } }),
    templateRow('E', 'Nakit Artış veya Azalışı', { kind: 'toplam', bridge: { type: 'nakit-degisimi' } }),
  ],
  'cashflow',
);
