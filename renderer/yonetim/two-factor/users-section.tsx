/*
 * Lists the users with the state of their second factor and lets an administrator reset it for a
 * stated reason. The table is fed by one query, and its row action opens the dialog of
 * useReasonAction. The chosen row is the target there: it supplies the name for the title and the
 * success message, and the id and version for the reset.
 */
import { UsersIcon } from 'lucide-react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { ROLE_LABELS } from '#shared/access/roles.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';

type FactorState = OperationOutput<'ikifaktor.users'>[number];

const COLUMNS: readonly DataColumn<FactorState>[] = [
  { id: 'username', header: 'Kullanıcı adı', accessorFn: ({ username }) => username },
  { id: 'displayName', header: 'Ad soyad', accessorFn: ({ displayName }) => displayName },
  { id: 'role', header: 'Rol', accessorFn: ({ role }) => ROLE_LABELS[role] },
  {
    id: 'enabled',
    header: 'İki faktörlü doğrulama',
    // The value is the same word that the badge shows, so anything in the table that works on
    // values agrees with what is seen.
    accessorFn: ({ enabled }) => (enabled ? 'Açık' : 'Kapalı'),
    cell: ({ enabled }) => (
      <StatusBadge label={enabled ? 'Açık' : 'Kapalı'} tone={enabled ? 'success' : 'neutral'} />
    ),
  },
  {
    id: 'recoveryCodesRemaining',
    header: 'Kalan kurtarma kodu',
    // Null keeps "does not apply" apart from zero: with the factor off the cell has no number,
    // while 0 means the factor is on and the recovery codes are used up.
    accessorFn: ({ enabled, recoveryCodesRemaining }) => (enabled ? recoveryCodesRemaining : null),
    meta: { align: 'right' },
  },
];

/** For administrators: who uses a second factor, and the way out for who has lost his. */
export function UsersSection() {
  const users = useApiQuery('ikifaktor.users', {});
  const reset = useApiMutation('ikifaktor.reset');
  const resetting = useReasonAction<FactorState>({
    title: ({ displayName }) => `${displayName} için iki faktörlü doğrulama sıfırlansın mı?`,
    description: () =>
      'Kullanıcının doğrulama anahtarı ve kurtarma kodları silinir. İşlem denetim izine yazılır.',
    confirmLabel: 'Sıfırla',
    destructive: true,
    success: ({ displayName }) => `${displayName} kullanıcısının iki faktörlü doğrulaması sıfırlandı.`,
    // The version belongs to the row as it was loaded, so the operation is told which state of the
    // user the administrator was looking at.
    run: ({ id: userId, version }, reason) => reset.mutateAsync({ userId, version, reason }),
  });
  // The reset is offered on each row but disabled with a reason where the factor is off, as there
  // is nothing to reset. The dialog is drawn beside the table, not inside a row.
  return (
    <section aria-label="Kullanıcıların durumu" className="grid gap-3">
      <header className="grid gap-0.5">
        <h3 className="flex items-center gap-2 font-semibold">
          <UsersIcon aria-hidden className="size-4 text-accent" />
          Kullanıcıların durumu
        </h3>
        <p className="text-muted text-sm">
          Telefonunu kaybeden ve kurtarma kodu kalmayan kullanıcının doğrulamasını gerekçeyle
          sıfırlayabilirsiniz; kullanıcı sonraki girişte yalnız parolayla girer ve yeniden kurar.
        </p>
      </header>
      <DataTable
        caption="Kullanıcıların iki faktörlü doğrulama durumu"
        data={users.data}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        loading={users.isPending}
        error={users.error}
        onRetry={users.refetch}
        exportable={false}
        maxHeight={320}
        emptyState={<EmptyState compact title="Kullanıcı yok" />}
        rowActions={({ enabled }) => [
          {
            label: 'Doğrulamayı sıfırla',
            destructive: true,
            disabledReason: enabled ? null : 'Bu kullanıcının doğrulaması kapalı.',
            onSelect: resetting.ask,
          },
        ]}
      />
      {resetting.dialog}
    </section>
  );
}
