/*
 * Offers the menu presets as a list of choices and saves the picked one at once, without a save
 * button. Values, labels and descriptions come from shared tables keyed by preset, so the order of
 * the preset list is the order on screen.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { UiSettings } from '#shared/contracts/yonetim/interface.ts';
import {
  MENU_PRESET_DESCRIPTIONS,
  MENU_PRESET_LABELS,
  MENU_PRESETS,
} from '#shared/yonetim/interface/menu.ts';
import { ChoiceList } from './choice-list.tsx';
import { AyarlarKart } from './settings-card.tsx';

/**
 * Keeps no copy of the choice: the marked preset is the one in the settings passed in, so it moves
 * only when the parent supplies new settings. A failed save therefore leaves the old preset
 * marked.
 */
export function MenuOnAyariKarti({ settings }: { settings: UiSettings }) {
  const update = useApiMutation('settings.updateUi', {
    onSuccess: () => notifySuccess('Menü ön ayarı kaydedildi.'),
    onError: notifyError,
  });
  return (
    <AyarlarKart
      title="Menü ön ayarı"
      description="Kenar çubuğunda hangi sekmeleri görmek istediğinizi seçin. Ekranlar kaldırılmaz; görünmeyenleri Ctrl+K ile ya da adresten açarsınız. Tercih yalnız sizin kullanıcınız için saklanır."
      helpTopic="yonetim-ayarlar--gorunum-ve-renk-paleti"
    >
      <ChoiceList
        label="Menü ön ayarı"
        className="grid"
        choices={MENU_PRESETS.map((preset) => ({
          value: preset,
          label: MENU_PRESET_LABELS[preset],
          description: MENU_PRESET_DESCRIPTIONS[preset],
        }))}
        value={settings.menuPreset}
        onChange={(menuPreset) => update.mutate({ menuPreset })}
      />
    </AyarlarKart>
  );
}
