/** The groups of the built-in parameters. A user or a package may name others. */
export const PARAMETER_CATEGORY_LABELS = {
  kurumlar_vergisi: 'Kurumlar vergisi',
  gelir_vergisi: 'Gelir vergisi',
  stopaj: 'Stopaj',
  binek_otomobil: 'Binek otomobil',
  kdv: 'Katma değer vergisi',
  damga_vergisi: 'Damga vergisi',
  mtv: 'Motorlu taşıtlar vergisi',
  vergi_usul: 'Vergi usul',
  denetim_riski: 'Denetim riski',
  ymm_tasdik: 'YMM tasdiki',
  bordro_sgk: 'Bordro ve SGK',
  faiz: 'Faiz ve gecikme zammı',
  tecil: 'Tecil',
  endeks: 'Endeksler ve yeniden değerleme',
  kredi_vergileri: 'BSMV ve KKDF',
  ticaret: 'Şirketler ve ihale',
  yatirim_tesvik: 'Yatırım teşviki',
  arge: 'Ar-Ge ve teknokent',
  doviz_donusum: 'Döviz dönüşüm desteği',
} as const;
/**
 * Derived from the table's keys, so a new label extends the type by itself.
 */
export type ParameterCategory = keyof typeof PARAMETER_CATEGORY_LABELS;

/**
 * The same object under a wider type, so that it can be looked up with any string, including a
 * category that is not built in.
 */
const LABELS: Readonly<Record<string, string>> = PARAMETER_CATEGORY_LABELS;

/**
 * A category without a label is shown under its own name, so the result is not undefined for a
 * user's category.
 */
export const parameterCategoryLabel = (category: string): string => LABELS[category] ?? category;
