import { defined } from '#shared/money/defined.ts';

const MB = 1024 * 1024;

export const ANALIZ_SINIRLARI = defined(
  {
    pdfBayti: 150 * MB,
    /** Of a scanned issue; a page takes OCR a few seconds. */
    ocrSayfaSiniri: 60,
    /** Smaller pictures are emblems and stamps. */
    ocrEnAzKenar: 600,
    parcaMetniKarakter: 20_000_000,
    /** How many regulations are looked through for a name. */
    adEslemeBelgeSiniri: 2000,
  },
  'Teknik sınır: bir Gazete sayısı en çok birkaç bin sayfa ve 100 MB tutar; 300 sayfası bir milyon karakterdir.',
  '2026-01-01',
);
