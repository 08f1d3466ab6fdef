import { defined } from '../../money/defined.ts';

const MB = 1024 * 1024;

export const EFATURA_XML_LIMITLERI = defined(
  {
    maxXmlBytes: 10 * MB,
    /** Of an archive within an archive, which is held in memory. */
    maxInnerZipBytes: 50 * MB,
    maxEntries: 100_000,
    /** Of all documents of one pick, unpacked. */
    maxTotalBytes: 12_000 * MB,
    oturumSiniri: 3,
    oturumMs: 30 * 60_000,
    onizlemeSatir: 500,
  },
  'Teknik sınır: imzası ve görünüm şablonuyla bir fatura 100 ile 600 KB arasındadır; bir seçim bir yılın faturalarını alır.',
  '2026-01-01',
);

export const EFATURA_XML_DOSYA_FILTRELERI = [
  { name: 'e-Fatura XML dosyaları ve ZIP arşivleri', extensions: ['xml', 'zip'] },
];
