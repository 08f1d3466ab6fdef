// What the exemption screens share.

import type { ReactNode } from 'react';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { NO_COMPANY_REPORT_REASON } from '#renderer/app/context/company-scope.ts';
import {
  EXEMPTION_FAMILY_PARAM,
  type ExemptionFamily,
  ISTISNA_REPORT_CODE,
  ISTISNA_REPORT_TITLE,
  type IstisnaTarget,
} from '#shared/tesvik/istisna/catalogue.ts';

/**
 * companyId is undefined while no company is chosen. The header still renders then, but the report
 * button is disabled with a reason and the evaluation note is switched off.
 */
interface HeaderProps {
  family: ExemptionFamily;
  title: string;
  description: string;
  companyId: string | undefined;
  actions?: ReactNode;
}

/** The head of an exemption screen, with the report of all exemptions and the evaluation of its own. */
export function IstisnaHeader({ family, title, description, companyId, actions }: HeaderProps) {
  const { reasonFor } = usePermission();
  // Shared by the button and the note; only the note adds the family. If both the export
  // permission and the company are missing, the button names the permission.
  const params = { sirket: companyId ?? null };
  return (
    <>
      <PageHeader
        title={title}
        description={description}
        actions={
          <>
            {actions}
            <RaporAlDugmesi
              code={ISTISNA_REPORT_CODE}
              baslik={ISTISNA_REPORT_TITLE}
              params={params}
              disabledReason={reasonFor('export', 'tesvik') ?? (companyId ? null : NO_COMPANY_REPORT_REASON)}
            />
          </>
        }
      />
      <GenelDegerlendirmeNotu
        code={ISTISNA_REPORT_CODE}
        params={{ ...params, [EXEMPTION_FAMILY_PARAM]: family }}
        enabled={companyId !== undefined}
      />
    </>
  );
}

/**
 * The least a record needs for a status change. Records of the different exemption screens fit by
 * their shape, without a common base type.
 */
export interface IstisnaRecord {
  id: string;
  version: number;
  status: 'aktif' | 'arsiv';
}

/**
 * Carries all that the dialog and the request need, so nothing has to be looked up again once the
 * reason has been given.
 */
interface StatusRequest {
  record: IstisnaRecord;
  companyId: string;
  target: IstisnaTarget;
  /** How the dialog names the record. */
  label: string;
}

/**
 * The present status decides the direction: an active record gets archived, an archived one comes
 * back. Title, button, success text and row action all ask here, so their wording agrees.
 */
const archives = ({ record }: StatusRequest) => record.status === 'aktif';

/** Archives an exemption record or brings it back, with a reason. */
export function useIstisnaStatusChange() {
  const change = useApiMutation('istisna.durumDegistir');
  const { reasonFor } = usePermission();
  // ask opens the dialog for one request, and run is called with that request and the reason. The
  // caller has to render dialog, or the action has no visible effect.
  const { ask, dialog } = useReasonAction<StatusRequest>({
    title: (request) =>
      archives(request)
        ? `"${request.label}" arşive alınsın mı?`
        : `"${request.label}" yeniden etkinleştirilsin mi?`,
    description: () => 'Kayıt silinmez. Gerekçe sürüm geçmişine ve denetim izine yazılır.',
    confirmLabel: (request) => (archives(request) ? 'Arşive al' : 'Yeniden etkinleştir'),
    destructive: archives,
    success: (request) => (archives(request) ? 'Kayıt arşive alındı.' : 'Kayıt yeniden etkinleştirildi.'),
    // Sends the version the row was showing along with the opposite status, 'arsiv' for 'aktif'
    // and the reverse.
    run: ({ record: { id, version, status }, companyId, target }, reason) =>
      change.mutateAsync({
        companyId,
        target,
        id,
        version,
        status: status === 'aktif' ? 'arsiv' : 'aktif',
        reason,
      }),
  });
  return {
    dialog,
    ask,
    // Archiving needs the edit and the delete permission, reactivating only edit, and the first
    // one missing supplies the reason shown. Row is free, so the action fits a table of whatever
    // row type. The comma in <Row,> keeps a .tsx file from reading it as a JSX tag.
    action: <Row,>(request: StatusRequest): RowAction<Row> => ({
      label: archives(request) ? 'Arşive al' : 'Yeniden etkinleştir',
      destructive: archives(request),
      disabledReason:
        reasonFor('edit', 'tesvik') ?? (archives(request) ? reasonFor('delete', 'tesvik') : null),
      onSelect: () => ask(request),
    }),
  };
}
