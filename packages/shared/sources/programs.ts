/** Accounting programs from which a company's books can be read. */
export type AccountingProgram = 'zirve' | 'gms' | 'genel_sql' | 'edefter_xml';

export const KAYNAK_PROGRAM_LABELS: Readonly<Record<AccountingProgram, string>> = {
  zirve: 'Zirve',
  gms: 'GMS.NET (MikroKom)',
  genel_sql: 'Diğer program (SQL Server)',
  edefter_xml: 'e-Defter (XML)',
};
