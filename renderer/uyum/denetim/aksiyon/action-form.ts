/*
 * Prepares the form that creates or edits an audit action and returns its drawer with a function
 * to open it. The caller must render the drawer and pass an action, a finding or neither.
 * Assignees come from the same query the action list uses.
 */
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { type AuditAction, denetimAksiyonKaydet } from '#shared/contracts/denetim/audit-records.ts';
import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import type { AuditFinding } from '#shared/denetim/audit/result.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';

/** Opens an action to correct it, or a new one that starts from a finding. */
export function useActionForm({ companyId, record }: AuditOverview) {
  const { open, drawer } = useContractForm();
  const { data } = useApiQuery('denetim.aksiyonlar', { companyId });
  // Until the query answers, the select offers just its empty choice.
  const options = data?.assignees.map(({ id, name }) => ({ value: id, label: name })) ?? [];
  return {
    drawer,
    // The open called inside is the one from useContractForm, because a method's short form does
    // not bind its own name; this is not recursion.
    open({ action, finding }: { action?: AuditAction; finding?: AuditFinding }) {
      const findingTitle = action?.findingTitle ?? finding?.title ?? '';
      open({
        contract: denetimAksiyonKaydet,
        title: action ? 'Aksiyonu düzenle' : 'Yeni aksiyon',
        context: findingTitle,
        saved: 'Aksiyon kaydedildi.',
        row: action,
        fields: [
          {
            key: 'title',
            label: 'Yapılacak iş',
            kind: 'text',
            required: true,
            wide: true,
            maxLength: 400,
            initial: finding && `${finding.title}: çözüm önerisini uygula`,
          },
          { key: 'assigneeUserId', label: 'Sorumlu', kind: 'select', options, emptyLabel: 'Atanmadı' },
          { key: 'dueDate', label: 'Vade', kind: 'date' },
          {
            key: 'note',
            label: 'Not',
            kind: 'textarea',
            wide: true,
            maxLength: 2000,
            initial: finding?.remedy,
          },
        ],
        // Values the user cannot edit. An existing action's finding code and title win over those
        // of a passed finding.
        fixed: () => ({
          companyId,
          runId: record?.id,
          findingTitle,
          findingCode: action?.findingCode ?? finding?.code,
        }),
      });
    },
  };
}
