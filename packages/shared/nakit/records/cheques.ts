export const CHEQUE_DIRECTIONS = ['alinan', 'yazilan'] as const;
export type ChequeDirection = (typeof CHEQUE_DIRECTIONS)[number];

export const CHEQUE_DIRECTION_LABELS: Readonly<Record<ChequeDirection, string>> = {
  alinan: 'Alınan çek',
  yazilan: 'Yazılan çek',
};

export const CHEQUE_STATUSES = [
  'portfoy',
  'tahsil_edildi',
  'odendi',
  'ciro_edildi',
  'karsiliksiz',
  'iade',
  'iptal',
  'arsiv',
] as const;
export type ChequeStatus = (typeof CHEQUE_STATUSES)[number];

export const CHEQUE_STATUS_LABELS: Readonly<Record<ChequeStatus, string>> = {
  portfoy: 'Portföyde',
  tahsil_edildi: 'Tahsil edildi',
  odendi: 'Ödendi',
  ciro_edildi: 'Ciro edildi',
  karsiliksiz: 'Karşılıksız',
  iade: 'İade edildi',
  iptal: 'İptal edildi',
  arsiv: 'Arşivde',
};

const STILL_TO_CASH: Readonly<Record<ChequeStatus, boolean>> = {
  portfoy: true,
  tahsil_edildi: false,
  odendi: false,
  ciro_edildi: false,
  karsiliksiz: false,
  iade: false,
  iptal: false,
  arsiv: false,
};
/** An open cheque is still to be cashed. A bounced one isn't, though its amount is owed. */
export const isOpenCheque = ({ status }: { status: ChequeStatus }): boolean => STILL_TO_CASH[status];
export const OPEN_CHEQUE_STATUSES: readonly ChequeStatus[] = CHEQUE_STATUSES.filter(
  (status) => STILL_TO_CASH[status],
);

export const CHEQUE_STATUSES_BY_DIRECTION: Readonly<Record<ChequeDirection, readonly ChequeStatus[]>> = {
  alinan: ['portfoy', 'tahsil_edildi', 'ciro_edildi', 'karsiliksiz', 'iade', 'arsiv'],
  yazilan: ['portfoy', 'odendi', 'iade', 'iptal', 'arsiv'],
};
