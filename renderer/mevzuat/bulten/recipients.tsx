/*
 * Lists the bulletin's recipients with a box to tick each one, and opens a form to add or correct
 * them. The ticks belong to the parent, which gets a whole new set through onSecim at each change.
 * Adding and correcting share one form description and one drawer, and differ in whether a row is
 * given.
 */
import { PencilIcon, PlusIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { type ContractForm, useContractForm } from '#kit/form/use-contract-form.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { type BultenAlicisi, mevzuatBultenAliciKaydet } from '#shared/contracts/mevzuat/bulten.ts';

/**
 * Without a row the form starts blank, with aktif ticked; with one it starts from the recipient's
 * values.
 */
const recipientForm = (row?: BultenAlicisi): ContractForm => ({
  contract: mevzuatBultenAliciKaydet,
  title: row ? 'Alıcıyı düzelt' : 'Alıcı ekle',
  saved: 'Bülten alıcısı kaydedildi.',
  fields: [
    { kind: 'text', key: 'ad', label: 'Ad', required: true },
    { kind: 'text', key: 'eposta', label: 'E-posta', required: true },
    { kind: 'check', key: 'aktif', label: 'Taslaklara eklenebilir', initial: true },
  ],
  row: row && { ...row, version: row.surum },
  // The form carries the row's version as version, the contract expects surum, so the name is
  // mapped back here. A recipient at surum 4 is sent with surum 4; a new one has no version, and
  // the key is left out instead of being sent as undefined.
  shape: ({ version, ...payload }) => ({ ...payload, ...(version !== undefined && { surum: version }) }),
});

interface Props {
  alicilar: readonly BultenAlicisi[];
  /**
   * May still hold the id of a recipient who has been switched off. The box is then shown unticked
   * and disabled, and the tick returns if he is switched on again.
   */
  secilenler: ReadonlySet<string>;
  onSecim(secilenler: ReadonlySet<string>): void;
}

/** Who gets the bulletin; the ticked ones go into the next draft. */
export function Recipients({ alicilar, secilenler, onSecim }: Props) {
  const { open, drawer } = useContractForm();
  return (
    <Card
      title="Alıcılar"
      description="İşaretlediğiniz alıcılar taslağa gizli alıcı olarak eklenir."
      actions={
        <ActionButton
          variant="outline"
          size="sm"
          permission="edit"
          module="uyum"
          onClick={() => open(recipientForm())}
        >
          <PlusIcon />
          Alıcı ekle
        </ActionButton>
      }
    >
      {alicilar.length ? (
        <ul className="grid gap-2">
          {alicilar.map((alici) => (
            <li key={alici.id} className="flex items-start justify-between gap-2">
              <CheckField
                label={alici.ad}
                hint={alici.eposta}
                disabled={!alici.aktif}
                checked={alici.aktif && secilenler.has(alici.id)}
                onChange={(on) => {
                  // The set belongs to the parent and is its state, so a changed copy is handed
                  // over; altering the same set would not cause a new render.
                  const next = new Set(secilenler);
                  if (on) next.add(alici.id);
                  else next.delete(alici.id);
                  onSecim(next);
                }}
              />
              <span className="flex items-center gap-1">
                {!alici.aktif && <StatusBadge label="Kapalı" tone="neutral" />}
                <ActionButton
                  variant="ghost"
                  size="icon-sm"
                  permission="edit"
                  module="uyum"
                  aria-label={`${alici.ad}: düzelt`}
                  onClick={() => open(recipientForm(alici))}
                >
                  <PencilIcon />
                </ActionButton>
              </span>
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-muted text-sm">Henüz alıcı yok. Taslak alıcısız da açılır.</p>
      )}
      {drawer}
    </Card>
  );
}
