/*
 * Builds a made-up report that shows the brand and template settings along with a legend for
 * exact, partial, estimated and missing figures. resolveStyle combines brand and layout, and the
 * results are written as text into a key-value section, with the fixed warning and table sections
 * joined in below it. The outcome has the usual ReportDocument shape.
 */
import { LOGO_POSITION_LABELS } from '#shared/rapor/appearance.ts';
import { SAMPLE_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportDocument, TableSection, WarningSection } from '#shared/rapor/document.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { resolveStyle } from '#workers/report/layout/style.ts';
import type { ReportRenderContext } from '#workers/report/render-context.ts';

/**
 * Joins the page only when brand.logoUnsupported is set; otherwise an empty array is spread in its
 * place and leaves nothing behind.
 */
const UNSUPPORTED_LOGO: WarningSection = {
  type: 'warning',
  level: 'uyari',
  title: 'Logo rapora eklenemedi',
  messages: [
    'Yüklü logo WEBP biçiminde. Raporlar yalnız PNG ve JPEG logoları gömebilir; Yönetim > Ayarlar ve Hesabım ekranından PNG veya JPEG yükleyin.',
  ],
};

/**
 * Row keys must match the column keys durum, gorunum and anlam. The cell for missing data uses the
 * shared BILGI_BEKLENIYOR, so the legend follows if that wording changes.
 */
const DISPLAY_RULES: TableSection = {
  type: 'table',
  heading: 'Rakam gösterim kuralları',
  sheetName: 'Gösterim kuralları',
  columns: [
    { key: 'durum', label: 'Durum', weight: 0.8 },
    { key: 'gorunum', label: 'Raporda görünümü', weight: 1.4 },
    { key: 'anlam', label: 'Anlamı', weight: 3 },
  ],
  rows: [
    { durum: 'Kesin', gorunum: 'Değer olduğu gibi yazılır', anlam: 'Kaynak kayıtlar eksiksizdir.' },
    {
      durum: 'Kısmi',
      gorunum: 'Değerin sonunda * bulunur',
      anlam: 'Hesaba giren kaynaklardan bazıları eksiktir; değer yalnız bilinenleri kapsar.',
    },
    {
      durum: 'Tahmini',
      gorunum: 'Değerin önünde ~ bulunur',
      anlam: 'Değer bir yöntemle öngörülmüştür; kaynak ve yöntem açıklanır.',
    },
    {
      durum: 'Eksik',
      gorunum: BILGI_BEKLENIYOR,
      anlam: 'Bilgi girilmediği için değer hesaplanmaz; sıfır sayılmaz.',
    },
  ],
};

/** A page without real data that shows how the brand and a template look. */
export function buildSampleDocument({ brand, layout }: ReportRenderContext): ReportDocument {
  // These are the values after brand and layout are combined, not the raw settings. A logo of
  // format png reads 'Var (PNG)', and an empty footer text becomes 'Girilmemiş' because || treats
  // '' like a missing value.
  const { headerName, accent, logo, logoPosition, footerText } = resolveStyle(brand, layout);
  return {
    code: SAMPLE_REPORT_CODE,
    title: 'Örnek rapor',
    subtitle: 'Marka ve şablon ayarlarının rapor başlığında ve alt bilgisinde görünümü',
    scope: [{ label: 'Amaç', value: 'Marka ve şablon önizlemesi' }],
    sections: [
      {
        type: 'paragraph',
        heading: 'Bu sayfa ne işe yarar?',
        text: 'Bu örnek, marka adınızın, renginizin, logonuzun ve alt bilgi metninizin rapor biçimlerinde (PDF, Excel, Word, HTML) nasıl göründüğünü denemeniz içindir. İçinde gerçek veri bulunmaz.',
      },
      {
        type: 'keyValue',
        heading: 'Kullanılan marka ve şablon ayarları',
        items: [
          { label: 'Başlıkta görünen ad', value: headerName },
          { label: 'Başlık çizgisi rengi', value: accent },
          { label: 'Logo', value: logo ? `Var (${logo.format.toUpperCase()})` : 'Yok' },
          { label: 'Logo konumu', value: LOGO_POSITION_LABELS[logoPosition] },
          { label: 'Alt bilgi metni', value: footerText || 'Girilmemiş' },
        ],
      },
      ...(brand.logoUnsupported ? [UNSUPPORTED_LOGO] : []),
      DISPLAY_RULES,
    ],
  };
}
