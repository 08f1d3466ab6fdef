import { SaveIcon } from 'lucide-react';
import { useState } from 'react';
import { RecordFormDrawer, type RecordFormField } from '#kit/form/record-form-drawer.tsx';
import { readForm } from '#kit/form/record-values.ts';
import { SAVES_SHOWN_RESULT } from '#kit/form/saved-result.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { PAYROLL_KIND_LABELS } from '#shared/bordro/kinds.ts';
import { payrollReportOf } from '#shared/bordro/reports.ts';
import { bordroKaydet, type SavedPayroll } from '#shared/contracts/bordro/hesap.ts';
import type { PayrollCalculation } from '#shared/contracts/bordro/inputs.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { usePayrollScope } from './page.tsx';

const FIELDS: readonly RecordFormField[] = [
  { key: 'title', label: 'Başlık', kind: 'text', required: true, maxLength: 200, wide: true },
  { key: 'note', label: 'Not', kind: 'textarea', maxLength: 1000, wide: true },
];

function PrintButton({ id, kind }: SavedPayroll) {
  const { code, title } = payrollReportOf(kind);
  return <RaporAlDugmesi size="sm" code={code} baslik={title} params={{ hesap: id }} />;
}

/** Saves one result; once it is saved, prints it. */
export function SaveControls({
  calculation,
  stale,
  failed,
}: {
  calculation: PayrollCalculation;
  /** The form has changed since. */
  stale: boolean;
  failed: boolean;
}) {
  const { companyId, label } = usePayrollScope();
  const [open, setOpen] = useState(false);
  const save = useApiMutation('bordro.kaydet');
  const saved = save.data?.companyId === companyId ? save.data : undefined;
  return (
    <div className="ml-auto flex flex-wrap gap-2">
      <ActionButton
        size="sm"
        variant="outline"
        permission="create"
        module="uyum"
        disabledReason={failed ? 'Tamamlanamayan hesap kaydedilemez.' : saved && 'Bu sonuç kayıtlı.'}
        onClick={() => setOpen(true)}
      >
        <SaveIcon />
        Kaydet
      </ActionButton>
      {saved && <PrintButton {...saved} />}
      <RecordFormDrawer
        open={open}
        onOpenChange={setOpen}
        title="Hesabı kaydet"
        description={`${companyId ? '' : 'Şirket seçmeden kaydedilen hesabı, ücretiyle birlikte tüm kullanıcılar görür. '}Hesap bugünkü parametrelerle yeniden yapılır ve sonucuyla saklanır. Raporu kaydettikten sonra alırsınız.`}
        context={label}
        notice={stale && SAVES_SHOWN_RESULT}
        fields={FIELDS}
        initial={{ title: PAYROLL_KIND_LABELS[calculation.kind], note: '' }}
        successMessage="Hesap kaydedildi; Bordro ve SGK Merkezi’nde listelenir."
        build={(values) => readForm(FIELDS, values, bordroKaydet.input, { companyId, calculation })}
        mutate={(payload) => save.mutateAsync(bordroKaydet.input.parse(payload))}
      />
    </div>
  );
}
