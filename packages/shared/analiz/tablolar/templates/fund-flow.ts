/*
 * Lays out the published fund flow statement as two headed lists, sources and then uses. No row
 * has a bridge or a deduction mark, so the template gives the wording and order but no origin for
 * the amounts.
 */
import { template } from './basis.ts';
import { numberedItems, templateRow } from './row.ts';

const SOURCES = [
  'Olağan Faaliyetlerden Sağlanan Kaynak',
  'Olağandışı Faaliyetlerden Sağlanan Kaynak',
  'Dönen Varlıklar Tutarındaki Azalışlar',
  'Duran Varlıklar Tutarındaki Azalışlar',
  'Kısa Vadeli Yabancı Kaynaklardaki Artışlar',
  'Uzun Vadeli Yabancı Kaynaklardaki Artışlar',
  'Sermaye Artırımı',
  'Hisse Senetleri İhraç Primleri',
];

/**
 * Position stands for the number, nine uses against eight sources, as in the citation.
 */
const USES = [
  'Olağan Faaliyetlerle İlgili Kullanımlar',
  'Olağandışı Faaliyetlerle İlgili Kullanımlar',
  'Ödenen Vergi ve Benzerleri',
  'Ödenen Temettüler',
  'Dönen Varlıklar Tutarındaki Artışlar',
  'Duran Varlıklar Tutarındaki Artışlar',
  'Kısa Vadeli Yabancı Kaynaklardaki Azalışlar',
  'Uzun Vadeli Yabancı Kaynaklardaki Azalışlar',
  'Sermayedeki Azalışlar',
];

export const MSUGT_FUND_FLOW_TEMPLATE = template(
  [
    templateRow('A', 'Fon Kaynakları', { kind: 'bolum' }),
    ...numberedItems('A', SOURCES),
    templateRow('B', 'Fon Kullanımları', { kind: 'bolum' }),
    ...numberedItems('B', USES),
  ],
  'fundFlow',
);
