/*
 * Adds a user or edits one in the same drawer; the user prop, null or a record, decides which. The
 * inputs are bound to one react-hook-form, save passes them through profileOf and calls either
 * create or update, and useRecordSubmit handles the submit, the errors by field, the success
 * message and the conflict dialog. Username and password are asked for and sent only when a user
 * is created.
 */
import { useForm } from 'react-hook-form';
import { errorOf, fieldId, SelectInputField, TextInputField } from '#kit/form/bound-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { FormField } from '#kit/form/form-field.tsx';
import { FormSection } from '#kit/form/plain-fields.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useRecordSubmit } from '#kit/record/use-record-submit.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { ROLE_LABELS, ROLES } from '#shared/access/roles.ts';
import type { UserSummary } from '#shared/contracts/users/users.ts';
import { optionsOf } from '../companies/options.ts';
import { CompanyScope } from './company-scope.tsx';
import { withCurrentUser } from './current-user.ts';
import {
  CONFLICT_LABELS,
  defaultsOf,
  FIELDS,
  USER_FIELD_LABELS as LABELS,
  profileOf,
  type UserFormValues,
} from './user-form-values.ts';

interface Props {
  /** null for a new user. */
  user: UserSummary | null;
  open: boolean;
  onOpenChange(open: boolean): void;
}

/**
 * The default values are taken on the first render, so the component must be mounted anew for each
 * user it is opened for.
 */
export function UserForm({ user, open, onOpenChange }: Props) {
  const { user: actor } = useAuth();
  const form = useForm({ defaultValues: defaultsOf(user) });
  // Watched for the hint under the role, which must change as soon as another role is picked.
  const role = form.watch('role');
  // Archived companies are loaded too, so that one still in a user's list can be named in the
  // conflict dialog.
  const { data: companies = [] } = useApiQuery('companies.list', { includeArchived: true });
  // Goes through the loaded companies and keeps those whose id was chosen: the names follow the
  // order of the list, and an id without a loaded company is left out. A value that is no array
  // gives no names.
  const companyNames = (ids: unknown) =>
    companies.filter(({ id }) => Array.isArray(ids) && ids.includes(id)).map(({ name }) => name);
  // Queries to be fetched again after either operation. The signed-in user can edit his own record
  // here, so auth.status is among them.
  const stale = { invalidate: ['users.list', 'users.recoveryList', 'auth.status'] } as const;
  const create = useApiMutation('users.create', stale);
  const update = useApiMutation('users.update', stale);

  // Takes username and both passwords out of the rest, so that an update can't carry them along.
  // Only the update gets withCurrentUser: a user being created has no earlier version to conflict
  // with.
  const save = ({ username, password, passwordConfirm, ...values }: UserFormValues) => {
    const profile = profileOf(values);
    return user
      ? update.mutateAsync({ id: user.id, version: user.version, ...profile }).catch(withCurrentUser(user.id))
      : create.mutateAsync({ username, password, passwordConfirm, ...profile });
  };
  const { onSubmit, conflictDialog } = useRecordSubmit({
    form,
    open,
    fields: FIELDS,
    labels: CONFLICT_LABELS,
    save,
    success: user
      ? 'Kullanıcı bilgileri güncellendi.'
      : 'Kullanıcı eklendi. İlk girişte parolasını değiştirmesi istenecek.',
    // Closing is left to the parent, which holds the open state.
    onDone: () => onOpenChange(false),
    currentToValues: (current) => current,
    // Prepares the values for the conflict dialog. Filtering ROLES yields one label for a known
    // role and none for anything else. With allCompanies set the ids are dropped, as profileOf
    // does on saving, so leftover ticks don't show up as a difference.
    written: (values) => ({
      ...values,
      role: ROLES.filter((id) => id === values.role).map((id) => ROLE_LABELS[id]),
      companyIds: values.allCompanies ? [] : companyNames(values.companyIds),
    }),
  });
  // The type parameter keeps the name as its literal, so each bound field knows the type of its
  // own value.
  const field = <Name extends keyof UserFormValues>(name: Name) => ({ form, name, label: LABELS[name] });
  // Registers the input directly to set its type; 'new-password' asks the browser not to fill in a
  // stored password.
  const password = (name: 'password' | 'passwordConfirm', hint?: string) => (
    <FormField label={LABELS[name]} htmlFor={fieldId(name)} required error={errorOf(form, name)} hint={hint}>
      <Input id={fieldId(name)} type="password" autoComplete="new-password" {...form.register(name)} />
    </FormField>
  );
  // Below, the role 'sahip' is offered only to an owner, so no one else can pick it for a user.
  // The username and first sign-in inputs are drawn for a new user only, matching what save sends.
  return (
    <>
      <FormDrawer
        open={open}
        onOpenChange={onOpenChange}
        title={user ? user.displayName : 'Yeni kullanıcı'}
        description={
          user
            ? `${user.username} kullanıcısının bilgileri, rolü ve şirket kapsamı.`
            : 'Kullanıcı geçici parolayla ilk kez girer ve kendi parolasını belirler.'
        }
        onSubmit={onSubmit}
        submitting={form.formState.isSubmitting}
        dirty={form.formState.isDirty}
      >
        <div className="grid grid-cols-2 gap-4">
          <TextInputField {...field('displayName')} required />
          {user ? null : <TextInputField {...field('username')} required mono />}
          <TextInputField {...field('email')} />
          <TextInputField {...field('phone')} placeholder="0532 123 45 67" />
        </div>
        <FormSection title="Rol ve şirketler">
          <SelectInputField
            {...field('role')}
            required
            options={optionsOf(
              ROLES.filter((known) => known !== 'sahip' || actor?.role === 'sahip'),
              ROLE_LABELS,
            )}
            hint={
              user && role !== user.role
                ? 'Rol değişince yetkiler yeni rolün varsayılanlarına döner.'
                : 'Yeni kullanıcı rolünün varsayılan yetkileriyle başlar.'
            }
          />
          <CompanyScope form={form} />
        </FormSection>
        {!user && (
          <FormSection title="İlk giriş">
            <div className="grid grid-cols-2 items-start gap-4">
              {password('password', 'En az 10 karakter. Kullanıcıya siz iletirsiniz.')}
              {password('passwordConfirm')}
            </div>
          </FormSection>
        )}
      </FormDrawer>
      {conflictDialog}
    </>
  );
}
