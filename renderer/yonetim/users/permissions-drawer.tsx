/*
 * Edits what one user may do: his permissions, his open modules and the separate switch for the
 * customers' files. The user record is turned into form values by rightsOf, the check boxes change
 * these through setValue, and on saving overridesOf reduces the module list to what differs from
 * the role. useRecordSubmit drives the save, the closing and the dialog for a conflict, for which
 * the values are written out as labels. The form holds full lists throughout; only the request
 * carries overrides.
 */
import { useForm } from 'react-hook-form';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { FormSection } from '#kit/form/plain-fields.tsx';
import { useRecordSubmit } from '#kit/record/use-record-submit.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { defaultModuleEnabled, MODULE_IDS, MODULE_LABELS, type ModuleId } from '#shared/access/modules.ts';
import { PERMISSION_LABELS, PERMISSIONS, type Permission } from '#shared/access/permissions.ts';
import { ADMIN_ROLES, ROLE_LABELS, type Role } from '#shared/access/roles.ts';
import type { UserSummary } from '#shared/contracts/users/users.ts';
import { withCurrentUser } from './current-user.ts';

/**
 * Serves both as the titles of two form sections and as the row names in the conflict dialog, so
 * its keys must match those of Rights.
 */
const LABELS = { permissions: 'Yetkiler', modules: 'Açık modüller', customers: 'Müşteri dosyalarını görür' };

/**
 * The form's values. The modules are the complete list of open ones, not the overrides that are
 * stored.
 */
interface Rights {
  permissions: Permission[];
  modules: ModuleId[];
  /** The customers' files: below a manager they open only by a switch of the user's own. */
  customers: boolean;
}

/**
 * The switch is read from the user's own override and not from the module list: a user whose role
 * opens 'musteri' has it in modules, yet customers stays false until an enabled override for it
 * exists. Used for the first values and again for the current record after a conflict, so both
 * sides compare alike.
 */
const rightsOf = ({ permissions, modules, moduleOverrides }: UserSummary): Rights => ({
  permissions,
  modules,
  customers: moduleOverrides.some(({ moduleId, enabled }) => moduleId === 'musteri' && enabled),
});

/** Only what differs from the role's own modules is kept, and the switch that opens the customers' files. */
const overridesOf = (role: Role, { modules, customers }: Rights) =>
  MODULE_IDS.map((moduleId) => ({ moduleId, enabled: modules.includes(moduleId) })).filter(
    ({ moduleId, enabled }) =>
      enabled !== defaultModuleEnabled(moduleId, role) || (moduleId === 'musteri' && enabled && customers),
  );

/**
 * Returns a new array and leaves the given one alone. Adding does not look for duplicates: the
 * item must be absent when included is true, which holds here because a box is drawn checked
 * exactly when its id is in the list. ['read', 'edit'] with 'export' added gives ['read', 'edit',
 * 'export'].
 */
const toggled = <Item,>(items: readonly Item[], item: Item, included: boolean): Item[] =>
  included ? [...items, item] : items.filter((other) => other !== item);

/**
 * Takes an unknown value, as the conflict dialog's values are not typed as lists, and answers
 * anything but an array with an empty list. The order comes from all and not from the clicks, so
 * two equal choices made in a different order read the same.
 */
const namesOf = <Id extends string>(
  all: readonly Id[],
  labels: Readonly<Record<Id, string>>,
  chosen: unknown,
): string[] => (Array.isArray(chosen) ? all.filter((id) => chosen.includes(id)).map((id) => labels[id]) : []);

interface Props {
  user: UserSummary;
  open: boolean;
  onOpenChange(open: boolean): void;
}

export function PermissionsDrawer({ user, open, onOpenChange }: Props) {
  const { can, user: actor } = usePermission();
  // react-hook-form keeps the default values of the first render, so passing another user to a
  // mounted drawer would not refill it.
  const form = useForm<Rights>({ defaultValues: rightsOf(user) });
  // The boxes are not registered inputs; they are drawn from these watched values, and without the
  // watch a click would change the form but not the screen.
  const [permissions, modules, customers] = form.watch(['permissions', 'modules', 'customers']);
  const setPermissions = useApiMutation('users.setPermissions');
  const { onSubmit, conflictDialog } = useRecordSubmit({
    form,
    open,
    fields: ['permissions', 'modules', 'customers'],
    labels: LABELS,
    // Permissions go out as the whole list, modules only as overrides. For a role that has
    // 'musteri' by default, leaving it ticked sends nothing for it, ticking the customers switch
    // as well sends { moduleId: 'musteri', enabled: true }, and unticking the module sends it with
    // enabled false, whatever the customers value still holds.
    save: (values) =>
      setPermissions
        .mutateAsync({
          id: user.id,
          version: user.version,
          permissions: values.permissions,
          moduleOverrides: overridesOf(user.role, values),
        })
        .catch(withCurrentUser(user.id, rightsOf)),
    success: 'Yetkiler ve modüller güncellendi.',
    onDone: () => onOpenChange(false),
    // Nothing is left to convert: rightsOf is handed to withCurrentUser above for that.
    currentToValues: (current) => current,
    // Puts labels in place of ids for the comparison; customers passes through as the plain
    // boolean.
    written: ({ permissions, modules, ...others }) => ({
      ...others,
      permissions: namesOf(PERMISSIONS, PERMISSION_LABELS, permissions),
      modules: namesOf(MODULE_IDS, MODULE_LABELS, modules),
    }),
  });
  // An owner's permissions are all locked, but of his modules only 'yonetim' is; the others may
  // still be switched.
  const isOwner = user.role === 'sahip';
  return (
    <>
      <FormDrawer
        open={open}
        onOpenChange={onOpenChange}
        title={`${user.displayName}: yetkiler ve modüller`}
        description={
          user.id === actor?.id
            ? 'Değişiklik kaydedilince hemen geçerli olur; oturumunuz açık kalır.'
            : 'Değişiklik kaydedilince kullanıcının açık oturumu kapanır; yeniden girince yeni yetkileriyle çalışır.'
        }
        context={`Rol: ${ROLE_LABELS[user.role]}`}
        onSubmit={onSubmit}
        submitting={form.formState.isSubmitting}
        dirty={form.formState.isDirty}
      >
        <FormSection title={LABELS.permissions}>
          {isOwner && <p className="text-muted text-sm">Sahip her zaman tüm yetkilere sahiptir.</p>}
          <div className="grid grid-cols-2 gap-2.5">
            {PERMISSIONS.map((permission) => {
              // Also decides the lock. A permission the user already has can be taken away by
              // someone who lacks it himself, but once unticked it is no longer granted and the
              // box locks, so that person can't tick it again.
              const granted = permissions.includes(permission);
              return (
                <CheckField
                  key={permission}
                  label={PERMISSION_LABELS[permission]}
                  checked={granted}
                  // Everybody may read, and nobody gives away what he lacks.
                  disabled={isOwner || permission === 'read' || (!granted && !can(permission))}
                  onChange={(checked) =>
                    form.setValue('permissions', toggled(permissions, permission, checked), {
                      shouldDirty: true,
                    })
                  }
                />
              );
            })}
          </div>
        </FormSection>
        <FormSection title={LABELS.modules}>
          <div className="grid grid-cols-2 gap-2.5">
            {MODULE_IDS.map((moduleId) => (
              <CheckField
                key={moduleId}
                label={MODULE_LABELS[moduleId]}
                checked={modules.includes(moduleId)}
                disabled={isOwner && moduleId === 'yonetim'}
                onChange={(checked) =>
                  form.setValue('modules', toggled(modules, moduleId, checked), { shouldDirty: true })
                }
              />
            ))}
          </div>
          {!ADMIN_ROLES.includes(user.role) && (
            <CheckField
              label="Müşteri dosyalarını da görsün; gizlidir, rolle birlikte açılmaz"
              checked={customers && modules.includes('musteri')}
              disabled={!modules.includes('musteri')}
              onChange={(checked) => form.setValue('customers', checked, { shouldDirty: true })}
            />
          )}
        </FormSection>
      </FormDrawer>
      {conflictDialog}
    </>
  );
}
