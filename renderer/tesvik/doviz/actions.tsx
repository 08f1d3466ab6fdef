// What can be done with the records of the open file, and the dialogs in which it happens.
import { useState } from 'react';
import { CheckField, TextField } from '#kit/fields/controlled-fields.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ReasonDialog } from '#kit/record/reason-dialog.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import type { OperationInput } from '#shared/contracts/registry.ts';
import type { DdIslem } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { type DdHedefDurum, gecisGecerli } from '#shared/parametre/doviz/islem-turleri.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { textOrNull } from '../kit/convert.ts';
import { useOpenFile, useWriteReason } from './screen.ts';

/**
 * Taken from the operation's input, so only tables that the operation accepts can be passed on.
 */
type ArchiveTable = OperationInput<'dovizDonusum.arsivle'>['table'];

/**
 * The least a record needs to be archived: the id and version go into the call, and status decides
 * the direction.
 */
interface Archivable {
  id: string;
  version: number;
  status: 'aktif' | 'arsiv';
}

/**
 * Only some tables have wording of their own. Others, such as dosya, fall back to the general
 * sentence where the message is built.
 */
const SUCCESS: Readonly<Partial<Record<ArchiveTable, string>>> = {
  limit: 'Limit kaydı arşive alındı.',
  kalem: 'Kalem arşive alındı.',
};

/** Archives a record of the company, or brings it back. */
export function useArchiving(companyId: string) {
  const { reasonFor } = usePermission();
  const { mutateAsync } = useApiMutation('dovizDonusum.arsivle');
  // The one test that picks the direction: an active record gets archived, an archived one comes
  // back. Title, button, warning style, message and sent status all rest on it. It takes an object
  // with a row so that it can also be handed over directly as the destructive check.
  const archives = ({ row }: { row: Archivable }) => row.status === 'aktif';
  const { ask, dialog } = useReasonAction<{ table: ArchiveTable; row: Archivable; name: string }>({
    title: (item) =>
      archives(item) ? `${item.name} arşive alınsın mı?` : `${item.name} yeniden etkinleştirilsin mi?`,
    description: () => 'Kayıt silinmez; arşivdeki kayıtlar hesaba katılmaz.',
    confirmLabel: (item) => (archives(item) ? 'Arşive al' : 'Yeniden etkinleştir'),
    destructive: archives,
    success: (item) =>
      archives(item) ? (SUCCESS[item.table] ?? 'Kayıt arşive alındı.') : 'Kayıt yeniden etkinleştirildi.',
    // The status sent is the opposite of the row's: aktif goes out as arsiv and arsiv as aktif.
    // The version is that of the row given to ask, so callers should pass the row as last read.
    run: ({ table, row }, reason) =>
      mutateAsync({
        companyId,
        table,
        id: row.id,
        version: row.version,
        reason,
        status: archives({ row }) ? 'arsiv' : 'aktif',
      }),
  });
  // The caller has to render dialog, or ask has nowhere to collect the reason. The permission to
  // delete is looked at only for archiving; bringing a record back gives null here.
  return {
    dialog,
    ask: (table: ArchiveTable, row: Archivable, name: string) => ask({ table, row, name }),
    label: (row: Archivable) => (row.status === 'aktif' ? 'Arşive al' : 'Yeniden etkinleştir'),
    /** Why the record must stay where it is. */
    reason: (row: Archivable) => (row.status === 'aktif' ? reasonFor('delete', 'uyum') : null),
  };
}

/** The forms and the archive of one tab's records. */
export function useRecordActions() {
  // Works only beneath the provider of the open file. useArchiving takes the company as a
  // parameter instead, which lets the file picker in the page header use it outside that provider.
  const { screen } = useOpenFile();
  // A non-null text blocks both editing and archiving, and it comes before the reasons tied to the
  // single record.
  const writeReason = useWriteReason();
  const form = useContractForm();
  const archiving = useArchiving(screen.companyId);
  return {
    openForm: form.open,
    writeReason,
    /** Why this record can't be corrected. */
    editReason: ({ status }: Archivable) =>
      writeReason ?? (status === 'arsiv' ? 'Arşivdeki kayıt önce yeniden etkinleştirilmelidir.' : null),
    // Reasons are tried in order: the caller's own, then the one for writing in general, then the
    // missing permission. The first that isn't null is shown. Bringing a record back is therefore
    // also blocked while writeReason is set.
    archiveAction: <Row,>(
      table: ArchiveTable,
      row: Archivable,
      name: string,
      disabledReason?: string | null,
    ): RowAction<Row> => ({
      label: archiving.label(row),
      destructive: row.status === 'aktif',
      separatorBefore: true,
      disabledReason: disabledReason ?? writeReason ?? archiving.reason(row),
      onSelect: () => archiving.ask(table, row, name),
    }),
    dialogs: (
      <>
        {form.drawer}
        {archiving.dialog}
      </>
    ),
  };
}

/**
 * One set of texts per target state, shared by the row menu and the dialog.
 */
interface TargetTexts {
  action: string;
  title: string;
  description: string;
  confirm: string;
}

/**
 * Typed over every target state, so the lookups by target need no fallback, and a new state must
 * get its texts here before the code compiles.
 */
export const TARGETS: Readonly<Record<DdHedefDurum, TargetTexts>> = {
  gerceklesti: {
    action: 'Gerçekleşti olarak kaydet',
    title: 'Satış gerçekleşti olarak kaydedilsin mi?',
    description:
      'Hesap bugünkü parametrelerle dondurulur ve satış limitten düşülür. Sonradan yalnız iptal ya da iade edilebilir.',
    confirm: 'Gerçekleşti olarak kaydet',
  },
  iptal: {
    action: 'İptal et',
    title: 'Satış iptal edilsin mi?',
    description: 'Gerçekleşmiş bir satış iptal edilse de kullandığı limit geri gelmez.',
    confirm: 'İptal et',
  },
  iade: {
    action: 'İade olarak işaretle',
    title: 'Satış iade edildi olarak işaretlensin mi?',
    description: 'Satışın kullandığı limit geri gelmez; geri ödenen desteği ödeme kaydı olarak girin.',
    confirm: 'İade olarak işaretle',
  },
  reddedildi: {
    action: 'Reddedildi olarak işaretle',
    title: 'Başvuru reddedildi olarak işaretlensin mi?',
    description: 'Satış hesaplara katılmaz; gerekirse yeniden hazırlığa döndürebilirsiniz.',
    confirm: 'Reddedildi olarak işaretle',
  },
  hazirlik: {
    action: 'Hazırlığa döndür',
    title: 'Satış hazırlığa döndürülsün mi?',
    description: 'Satış yeniden düzeltilebilir ve belgeleri izlenir.',
    confirm: 'Hazırlığa döndür',
  },
};

/**
 * What is being asked about; open is added only in the state below, since confirm needs just these
 * two.
 */
interface Asked {
  sale: DdIslem;
  target: DdHedefDurum;
}

/** Moves a sale to another state; its realisation also asks for the bank's receipt. */
export function useSaleStates() {
  const { screen } = useOpenFile();
  const writeReason = useWriteReason();
  const { mutateAsync } = useApiMutation('dovizDonusum.islemDurum');
  // Open is kept apart from the sale and target, so closing leaves the title and texts in place.
  // Null means nothing was asked yet.
  const [asked, setAsked] = useState<(Asked & { open: boolean }) | null>(null);
  const [reference, setReference] = useState('');
  const [withoutLimit, setWithoutLimit] = useState(false);
  // Ignores the value that onOpenChange hands over: whatever change the dialog reports, it closes.
  // Before the first question null stays null.
  const close = () => setAsked((last) => last && { ...last, open: false });
  // Both inputs are reset before the dialog opens. Otherwise a receipt number typed for one sale,
  // or the tick for saving without a confirmed limit, would carry over to the next.
  const ask = (sale: DdIslem, target: DdHedefDurum) => {
    setReference(sale.reference ?? '');
    setWithoutLimit(false);
    setAsked({ sale, target, open: true });
  };

  // Success gives a toast and then closes. On failure close isn't reached, so open, the receipt
  // number and the tick keep their values for another try. The error is handled here and isn't
  // thrown on to the dialog.
  const confirm = async ({ sale, target }: Asked, reason: string) => {
    try {
      // Reference and confirmWithoutLimit go along for every target, though their fields appear
      // only for gerceklesti. For iptal, say, they hold what ask put there: the sale's existing
      // reference and false.
      await mutateAsync({
        companyId: screen.companyId,
        id: sale.id,
        version: sale.version,
        target,
        reason,
        reference: textOrNull(reference),
        confirmWithoutLimit: withoutLimit,
      });
      notifySuccess('İşlem durumu kaydedildi.');
      close();
    } catch (error) {
      notifyError(error);
    }
  };

  // An invalid transition stays in the menu but disabled with a reason; a general block on writing
  // is named first.
  const action = (sale: DdIslem, target: DdHedefDurum): RowAction<DdIslem> => ({
    label: TARGETS[target].action,
    disabledReason:
      writeReason ?? (gecisGecerli(sale, target) ? null : 'Bu durumdaki işlem için geçerli değil.'),
    onSelect: () => ask(sale, target),
  });
  // Nothing is rendered until the first question. Afterwards the element stays mounted and its
  // open flag follows the state. Only iptal and iade count as destructive.
  const dialog = asked && (
    <ReasonDialog
      open={asked.open}
      onOpenChange={close}
      title={TARGETS[asked.target].title}
      description={TARGETS[asked.target].description}
      confirmLabel={TARGETS[asked.target].confirm}
      destructive={asked.target === 'iptal' || asked.target === 'iade'}
      onConfirm={(reason) => confirm(asked, reason)}
    >
      {asked.target === 'gerceklesti' && (
        <>
          <TextField
            label="Banka dekont / referans no"
            required
            value={reference}
            onChange={setReference}
            hint="Aynı dekont ikinci işlemde kullanılamaz."
            maxLength={120}
          />
          <CheckField
            label="Limit teyidi olmadan kaydet"
            hint="Satış limiti veya destek tavanı için teyit girilmediyse işlemin limite sığıp sığmadığı bilinmez; yalnız bunu bilerek kaydetmek istiyorsanız işaretleyin."
            checked={withoutLimit}
            onChange={setWithoutLimit}
          />
        </>
      )}
    </ReasonDialog>
  );
  // The two belong together: the action only sets state, and the dialog must be rendered for
  // anything to appear.
  return { action, dialog };
}

/**
 * A sale is named by its date, so two sales of the same day read alike.
 */
export const saleName = ({ saleDate }: DdIslem): string => `${formatDate(saleDate)} işlemi`;
