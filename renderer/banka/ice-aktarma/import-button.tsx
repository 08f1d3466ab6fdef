/*
 * Puts a button on the page that opens a wide dialog with the import wizard of one list kind, for
 * the company in the current scope. The wizard closes the dialog through onDone once it has
 * finished; the dialog itself can also close through setOpen.
 */
import { FileUpIcon } from 'lucide-react';
import { useState } from 'react';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { IMPORT_KIND_LABELS } from '#shared/banka/liste/vocabulary.ts';
import { useBankaScope } from '../frame/scope.ts';
import { LimitImportWizard } from './limit-wizard.tsx';
import { DbsImportWizard, LcImportWizard } from './product-wizards.tsx';

/**
 * The upload screen looks its wizards up here too, and the keys are the kinds BankImportButton
 * accepts, so an entry added or removed changes both places.
 */
export const LIST_WIZARDS = { limit: LimitImportWizard, dbs: DbsImportWizard, akreditif: LcImportWizard };

/** Brings a bank's list into the chosen company. */
export function BankImportButton({ kind }: { kind: keyof typeof LIST_WIZARDS }) {
  const { companyId, createReason } = useBankaScope();
  const [open, setOpen] = useState(false);
  const [Wizard, title] = [LIST_WIZARDS[kind], `${IMPORT_KIND_LABELS[kind]} yükle`];
  return (
    <>
      <ActionButton
        variant="outline"
        permission="import"
        module="banka"
        disabledReason={createReason}
        onClick={() => setOpen(true)}
      >
        <FileUpIcon />
        {title}
      </ActionButton>
      <WideDialog dirty={false} open={open} onOpenChange={setOpen} title={title} width={1280}>
        {companyId && <Wizard companyId={companyId} onDone={() => setOpen(false)} />}
      </WideDialog>
    </>
  );
}
