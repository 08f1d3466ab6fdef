import type { RecordActions } from '#kit/record/use-record-actions.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import type { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { GumrukDetail } from '#shared/contracts/tesvik/istisna/gumruk.ts';
import type { IstisnaTarget } from '#shared/tesvik/istisna/catalogue.ts';

/** What the sections of an open file share. */
export interface OpenGumrukFile {
  companyId: string;
  detail: GumrukDetail;
  query: ReturnType<typeof useApiQuery<'istisna.gumrukDetay'>>;
  actions: RecordActions<IstisnaTarget>;
  /** Why the file takes no changes. */
  blocked: string | null;
}

export function blockedReason({ status, fileStatus }: GumrukDetail['file']): string | null {
  if (status === 'arsiv') return 'Dosya arşivde; önce yeniden etkinleştirin.';
  if (fileStatus === 'kapandi') return 'Kapatılmış dosyada değişiklik yapılamaz.';
  return fileStatus === 'iptal' ? 'İptal edilen dosyada değişiklik yapılamaz.' : null;
}

/** Row actions that write; none can be taken while the file is blocked. */
export const writing = <Row>(
  { blocked }: OpenGumrukFile,
  ...actions: readonly RowAction<Row>[]
): RowAction<Row>[] =>
  actions.map((action) => ({ ...action, disabledReason: blocked ?? action.disabledReason ?? null }));
