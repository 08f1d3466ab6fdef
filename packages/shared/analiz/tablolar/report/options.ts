/*
 * Declares the parameters a reader can set for the statements report and turns the raw values into
 * typed options. The specs carry the labels, choices and defaults; statementOptions reads the same
 * keys back. A key or a default changed in one place has to be changed in the other too.
 */
import {
  COMPANY_PARAM,
  RAPOR_CALISTIRMA_PARAMLARI,
  type ReportParamSpec,
  type ReportParams,
} from '../../../rapor/params.ts';
import type { RowOptions } from '../formal/visible-rows.ts';

export const STATEMENT_REPORT_TABLES = ['tumu', 'bilanco', 'gelir', 'nakit', 'diger'] as const;
export type StatementReportTable = (typeof STATEMENT_REPORT_TABLES)[number];

/**
 * Titles the document by the chosen table. The choice list borrows these texts too, except for
 * "tumu", which is offered as "Tümü".
 */
export const STATEMENT_REPORT_TITLES: Readonly<Record<StatementReportTable, string>> = {
  tumu: 'Mali tablolar',
  bilanco: 'Bilanço',
  gelir: 'Gelir tablosu',
  nakit: 'Nakit akım tablosu',
  diger: 'Diğer mali tablolar',
};

export interface StatementOptions extends RowOptions {
  tables: StatementReportTable;
  balanceView: 'liste' | 't';
  /** For the balance sheet in T form; every other table stands upright. */
  landscape: boolean;
}

export const STATEMENT_REPORT_PARAMS: readonly ReportParamSpec[] = [
  COMPANY_PARAM,
  ...RAPOR_CALISTIRMA_PARAMLARI,
  {
    key: 'karsilastirma',
    label: 'Karşılaştırma çalıştırması',
    type: 'metin',
    hint: 'Boş bırakılırsa önceki dönemle karşılaştırılır.',
  },
  {
    key: 'tablo',
    label: 'Tablolar',
    type: 'secim',
    options: STATEMENT_REPORT_TABLES.map((value) => ({
      value,
      label: value === 'tumu' ? 'Tümü' : STATEMENT_REPORT_TITLES[value],
    })),
    defaultValue: 'tumu',
  },
  {
    key: 'gorunum',
    label: 'Bilanço görünümü',
    type: 'secim',
    options: [
      { value: 't', label: 'T biçimi' },
      { value: 'liste', label: 'Liste' },
    ],
    defaultValue: 't',
  },
  { key: 'altHesaplar', label: 'Alt hesapları göster', type: 'evetHayir', defaultValue: true },
  { key: 'sifirGizle', label: 'Sıfır grupları gizle', type: 'evetHayir', defaultValue: false },
  {
    key: 'sayfa',
    label: 'T biçimli bilançonun sayfa yönü',
    type: 'secim',
    options: [
      { value: 'yatay', label: 'Yatay' },
      { value: 'dikey', label: 'Dikey' },
    ],
    defaultValue: 'yatay',
  },
];

/**
 * Missing or unknown values fall to the defaults of the specs above. That is why the tests differ:
 * showAccounts is off only on an explicit false, hideZeroGroups on only for an explicit true. An
 * unknown "tablo" becomes "tumu", and any "sayfa" but "dikey" means landscape.
 */
export const statementOptions = (params: ReportParams): StatementOptions => ({
  tables: STATEMENT_REPORT_TABLES.find((one) => one === params.tablo) ?? 'tumu',
  balanceView: params.gorunum === 'liste' ? 'liste' : 't',
  showAccounts: params.altHesaplar !== false,
  hideZeroGroups: params.sifirGizle === true,
  landscape: params.sayfa !== 'dikey',
});
