/*
 * Defines the columns of the user table: how each cell is drawn and which plain text or value
 * stands for it. The small helpers above the list build that text once, so that what is drawn and
 * what the accessor returns agree. Status is not a stored label but worked out from several fields
 * whenever it is asked for.
 */
import { Avatar } from '#kit/page/avatar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { ROLE_LABELS } from '#shared/access/roles.ts';
import type { UserSummary } from '#shared/contracts/users/users.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { RecoveryCell } from '../recovery/recovery-cell.tsx';

/**
 * The count is meaningful only without allCompanies, since a user who sees all is saved with an
 * empty list; testing the flag first avoids showing '0 şirket' for him.
 */
const scopeText = ({ allCompanies, companyIds }: UserSummary) =>
  allCompanies ? 'Tüm şirketler' : `${companyIds.length} şirket`;

/**
 * The first match wins, so the order is the rule. A closed user reads 'Kapalı' even with a lock
 * still running, and a locked one 'Beklemede' even while online.
 */
function statusOf({ status, online, mustChangePassword, lockedUntil }: UserSummary) {
  if (status === 'kapali') return { label: 'Kapalı', tone: 'neutral' } as const;
  // A lock that has run out counts as none without the field being cleared. The comparison uses
  // this computer's clock at the moment of drawing, so the badge changes with the next render and
  // not by itself.
  if (lockedUntil && Date.parse(lockedUntil) > Date.now())
    return {
      label: 'Beklemede',
      tone: 'danger',
      description: `Hatalı denemeler nedeniyle ${formatDateTime(lockedUntil)} tarihine dek giremez.`,
    } as const;
  if (online) return { label: 'Oturumu açık', tone: 'success' } as const;
  // Reached only when the user is not online: someone signed in with a temporary password shows as
  // signed in.
  if (mustChangePassword)
    return {
      label: 'Geçici parola',
      tone: 'warning',
      description: 'İlk girişte parolasını değiştirmesi istenecek.',
    } as const;
  return { label: 'Etkin', tone: 'info' } as const;
}

function TwoLines({ first, second }: { first: string; second: string }) {
  return (
    <span className="grid tabular-nums">
      <span className="font-medium">{first}</span>
      <span className="text-muted text-xs">{second}</span>
    </span>
  );
}

/**
 * Gives both the column's value and its export, while the cell draws the same two parts on
 * separate lines.
 */
const nameOf = ({ displayName, username }: UserSummary) => `${displayName} (${username})`;

export const USER_COLUMNS: readonly DataColumn<UserSummary>[] = [
  {
    id: 'user',
    header: 'Kullanıcı',
    accessorFn: nameOf,
    cell: ({ id, displayName, username, avatarUpdatedAt }) => (
      <span className="flex items-center gap-2.5 py-1">
        <Avatar decorative name={displayName} userId={id} avatarUpdatedAt={avatarUpdatedAt} />
        <TwoLines first={displayName} second={username} />
      </span>
    ),
    meta: { exportValue: nameOf },
  },
  {
    id: 'role',
    header: 'Rol ve kapsam',
    // Joins both lines into one text, such as the role's label followed by ', 2 şirket'.
    accessorFn: (user) => `${ROLE_LABELS[user.role]}, ${scopeText(user)}`,
    cell: (user) => <TwoLines first={ROLE_LABELS[user.role]} second={scopeText(user)} />,
  },
  {
    id: 'status',
    header: 'Durum',
    accessorFn: (user) => statusOf(user).label,
    cell: (user) => <StatusBadge {...statusOf(user)} />,
  },
  {
    id: 'recovery',
    header: 'Parola kurtarma',
    // Has no accessor, as the cell gets its content from the user's id alone; the column is
    // therefore kept out of the export.
    cell: ({ id }) => <RecoveryCell userId={id} />,
    meta: { exportable: false },
  },
  {
    id: 'lastLoginAt',
    header: 'Son giriş',
    accessorFn: ({ lastLoginAt }) => lastLoginAt,
    cell: ({ lastLoginAt }) => {
      // Cuts the formatted text at its blanks: the first part goes above, the second below.
      // Without a blank there is no second part, and the default keeps the lower line an empty
      // string.
      const [day = '', time = ''] = formatDateTime(lastLoginAt).split(' ');
      return <TwoLines first={day} second={time} />;
    },
    meta: { exportType: 'tarihsaat' },
  },
];
