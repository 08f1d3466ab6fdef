/*
 * A drawer with a single date field, set to today at first, that hands the chosen day to the
 * caller's function. The caller supplies the title, the record's name and the saving itself, so
 * the same form serves different kinds of record.
 */
import { todayLocal } from '#kit/fields/today.ts';
import { DateInputField } from '#kit/form/bound-fields.tsx';
import { ActionDrawer } from './action-drawer.tsx';
import type { DrawerFrame } from './text-form.tsx';

interface Props extends DrawerFrame {
  /** What has happened: "Tahsil edildi". */
  title: string;
  /** The record whose money moved. */
  record: string;
  settle(settledOn: string): Promise<unknown>;
}

/** Asks on which day a record's money moved. */
export const SettleDrawer = ({ title, record, settle, ...frame }: Props) => (
  <ActionDrawer<{ settledOn: string }>
    {...frame}
    title={title}
    description={`${record} nakit planından çıkar.`}
    submitLabel="Kaydet"
    initial={{ settledOn: todayLocal() }}
    fields={['settledOn']}
    closesOn="conflict"
    run={async ({ settledOn }) => {
      // Awaited so that the success text is returned only once saving has succeeded; a rejection
      // passes on to the drawer.
      await settle(settledOn);
      return 'Kaydedildi. Hesabın bakiyesini de güncelleyin.';
    }}
  >
    {(form) => (
      <DateInputField
        form={form}
        name="settledOn"
        label="Paranın hareket ettiği gün"
        required
        hint="Banka ekstresindeki gün. Açılış bakiyesi bu günden önceyse tutar ona katılır."
      />
    )}
  </ActionDrawer>
);
