/*
 * Draws the tab where an application is prepared: the parameters still awaited, the support wizard
 * or the buttons that lead on, and the documents of the listed sales. The file and its sales come
 * from useOpenFile, so the tab must stand inside that context. Turning gaps into tasks goes
 * through the API, and tasksText words the counts that come back.
 */
import { CalculatorIcon, ListTodoIcon } from 'lucide-react';
import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Pager } from '#kit/table/pager.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { DD_SATIS_SAYFASI } from '#shared/parametre/doviz/islem-turleri.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { useOpenFile, useWriteReason } from '../screen.ts';
import { SaleWizard } from '../sihirbaz/wizard.tsx';
import { DocumentTable } from './documents.tsx';
import { AwaitedParameters } from './parameters.tsx';

/** "2 görev açıldı, 1 görev zaten vardı. Günlük Finans ekranının Bugün sekmesinden izleyebilirsiniz." */
export const tasksText = ({
  created,
  existing,
  withoutLegalDueDate,
}: OperationOutput<'dovizDonusum.gorevOlustur'>): string =>
  [
    `${created} görev açıldı`,
    existing > 0 && `, ${existing} görev zaten vardı`,
    withoutLegalDueDate > 0 &&
      `. ${withoutLegalDueDate} görevin yasal son günü hesaplanamadı (süre parametresi defterde yok); vade önerilen takip tarihidir`,
    '. Günlük Finans ekranının Bugün sekmesinden izleyebilirsiniz.',
  ]
    .filter(Boolean)
    .join('');

export function ApplicationTab() {
  const { screen, selected } = useOpenFile();
  // `transactions` is one page of sales, while `transactionTotal` counts them all; the pager below
  // needs both.
  const { file, transactions, transactionTotal, parameterStatus } = selected;
  const writeReason = useWriteReason();
  const [wizardOpen, setWizardOpen] = useState(false);
  const tasks = useApiMutation('dovizDonusum.gorevOlustur');
  // Errors are caught and shown here, so the click handler never leaves a rejected promise behind.
  // While the call runs, `isPending` disables the button and a second click cannot start it again.
  const createTasks = async () => {
    try {
      notifySuccess(tasksText(await tasks.mutateAsync({ companyId: screen.companyId, fileId: file.id })));
    } catch (error) {
      notifyError(error);
    }
  };
  // The wizard is keyed by the file, so choosing another file starts it afresh instead of keeping
  // answers given for the previous one. The pager also stays when the offset is above zero: if the
  // total shrinks to a single page while a later one is open, the user can still go back.
  return (
    <div className="grid min-w-0 gap-5">
      <AwaitedParameters parameters={parameterStatus} />
      {wizardOpen ? (
        <SaleWizard key={file.id} onClose={() => setWizardOpen(false)} />
      ) : (
        <div className="flex flex-wrap gap-2">
          <Button onClick={() => setWizardOpen(true)}>
            <CalculatorIcon />
            Yeni satışın desteğini hesapla
          </Button>
          <ActionButton
            variant="outline"
            permission="edit"
            module="uyum"
            disabledReason={writeReason}
            disabled={tasks.isPending}
            onClick={createTasks}
          >
            <ListTodoIcon />
            Eksikleri göreve dönüştür
          </ActionButton>
        </div>
      )}
      <DocumentTable sales={transactions} caption="Hazırlanan ve belgesi eksik satışların belgeleri" />
      {(transactionTotal > DD_SATIS_SAYFASI || screen.offset > 0) && (
        <Pager
          offset={screen.offset}
          shown={transactions.length}
          total={transactionTotal}
          pageSize={DD_SATIS_SAYFASI}
          onOffset={screen.setOffset}
        />
      )}
    </div>
  );
}
