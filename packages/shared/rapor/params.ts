export const REPORT_PARAM_TYPES = [
  'sirket',
  'donem',
  'banka',
  'paraBirimi',
  'tarih',
  'ay',
  'metin',
  'secim',
  'evetHayir',
] as const;
export type ReportParamType = (typeof REPORT_PARAM_TYPES)[number];

export type ReportParamValue = string | boolean | null;

/** A report's parameters once they are checked: one entry for each that its definition names. */
export type ReportParams = Readonly<Record<string, ReportParamValue>>;

export interface ReportParamSpec {
  key: string;
  /** Also the subject of what is said about a wrong value. */
  label: string;
  type: ReportParamType;
  required?: boolean;
  options?: readonly { value: string; label: string }[];
  defaultValue?: ReportParamValue;
  hint?: string;
}

/** With "hayir" a report leaves out the program's comments. */
export const REPORT_COMMENTS_PARAM = 'yorumlar';
export const REPORT_COMMENTS_EXCLUDED_TEXT = 'Program yorumları dahil edilmedi.';

export const commentsOpenOf = (params: ReportParams): boolean => params[REPORT_COMMENTS_PARAM] !== 'hayir';

/** The parameter that names several companies by their codes. */
export const COMPANY_CODES_KEY = 'sirketler';

/** Stands between its codes. */
export const REPORT_COMPANY_CODES_SEPARATOR = ',';

/** As long as any text parameter may be. */
export const REPORT_COMPANY_CODES_MAX_LENGTH = 200;

/** The codes that name these companies, or why there is none: a report button's `disabledReason`. */
export function companyCodesParam(
  ids: readonly string[],
  companies: readonly { id: string; code: string | null }[],
): { value: string | null; reason: string | null } {
  const codes = ids.flatMap((id) => companies.find((company) => company.id === id)?.code || []);
  const value = codes.join(REPORT_COMPANY_CODES_SEPARATOR);
  if (value.length <= REPORT_COMPANY_CODES_MAX_LENGTH) return { value: value || null, reason: null };
  return {
    value: null,
    reason:
      'Seçilen şirket sayısı rapor için fazla; daha az şirketle yeniden deneyin veya Rapor Merkezi’ni kullanın.',
  };
}

export const YORUM_PARAM: ReportParamSpec = {
  key: REPORT_COMMENTS_PARAM,
  label: 'Program yorumlarını dahil et',
  type: 'secim',
  options: [
    { value: 'evet', label: 'Evet' },
    { value: 'hayir', label: 'Hayır' },
  ],
  defaultValue: 'evet',
};

export const COMPANY_PARAM: ReportParamSpec = {
  key: 'sirket',
  label: 'Şirket',
  type: 'sirket',
  required: true,
};

export const PERIOD_PARAM: ReportParamSpec = {
  key: 'donem',
  label: 'Dönem',
  type: 'donem',
  hint: 'Seçilmezse şirketin son analizi alınır.',
};

export const RUN_PARAM: ReportParamSpec = {
  key: 'calistirma',
  label: 'Analiz çalıştırması',
  type: 'metin',
  hint: 'Boş bırakılırsa dönemin son analizi alınır.',
};

export const RAPOR_CALISTIRMA_PARAMLARI: readonly ReportParamSpec[] = [RUN_PARAM, PERIOD_PARAM];

/** A parameter's text; none for one that is empty or no text. */
export function textParam(params: ReportParams, key: string): string | null {
  const value = params[key];
  return (typeof value === 'string' && value.trim()) || null;
}

/** The codes in the value of `COMPANY_CODES_KEY`, each once and in its order. */
export const companyCodesOf = (value: ReportParamValue | undefined): string[] => [
  ...new Set(
    (typeof value === 'string' ? value : '')
      .split(REPORT_COMPANY_CODES_SEPARATOR)
      .map((code) => code.trim())
      .filter(Boolean),
  ),
];

/** What chooses the analysis run of a report. */
export interface RunChoice {
  runId?: string | null;
  periodId?: string | null;
}

export const raporBaglami = (params: ReportParams): Required<RunChoice> => ({
  runId: textParam(params, RUN_PARAM.key),
  periodId: textParam(params, PERIOD_PARAM.key),
});

/** The parameters of a report on the run that a screen shows. */
export const runReportParams = (run: { id: string; companyId: string }) => ({
  [COMPANY_PARAM.key]: run.companyId,
  [RUN_PARAM.key]: run.id,
});
