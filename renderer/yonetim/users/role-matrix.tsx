/*
 * Draws a read-only table of the default permissions, one row for each permission and one column
 * for each role. It takes no props and loads nothing: rows, columns and marks come from the shared
 * constants, so a role or permission added there appears here by itself. A user's own changes are
 * not reflected.
 */
import { PlainTable } from '#kit/table/plain-table.tsx';
import { PERMISSION_LABELS, PERMISSIONS } from '#shared/access/permissions.ts';
import { ROLE_DEFAULT_PERMISSIONS, ROLE_LABELS, ROLES } from '#shared/access/roles.ts';

/** What a new user of each role may do. */
export function RoleMatrix() {
  return (
    <section aria-label="Rol varsayılan yetkileri" className="grid max-w-3xl gap-2">
      <h2 className="font-semibold">Rol varsayılan yetkileri</h2>
      <p className="text-muted text-sm">
        Yeni kullanıcı rolünün varsayılan yetkileriyle oluşturulur; kullanıcıya özel değişiklik "Yetkiler"
        çekmecesinden yapılır.
      </p>
      <PlainTable
        caption="Rollerin varsayılan yetkileri"
        headers={['Yetki', ...ROLES.map((role) => ROLE_LABELS[role])]}
        className="bg-surface"
      >
        {PERMISSIONS.map((permission) => (
          <tr key={permission}>
            <th scope="row">{PERMISSION_LABELS[permission]}</th>
            {ROLES.map((role) => (
              <td key={role}>
                <Mark granted={ROLE_DEFAULT_PERMISSIONS[role].includes(permission)} />
              </td>
            ))}
          </tr>
        ))}
      </PlainTable>
    </section>
  );
}

/**
 * Shows the answer twice: the sign is for the eye and hidden from screen readers, which get the
 * word instead. Keep the two in step.
 */
function Mark({ granted }: { granted: boolean }) {
  return (
    <>
      <span aria-hidden className={granted ? 'font-semibold text-success' : 'text-muted'}>
        {granted ? '✓' : '—'}
      </span>
      <span className="sr-only">{granted ? 'Var' : 'Yok'}</span>
    </>
  );
}
