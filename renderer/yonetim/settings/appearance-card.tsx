/*
 * Lets users pick a theme and a colour palette, each saved the moment it is chosen. The card keeps
 * no selection of its own: both lists show what the settings prop says, and a choice goes straight
 * to its mutation. Theme and palette have separate operations, so one can fail without touching
 * the other. A toast reports either outcome.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { UiSettings } from '#shared/contracts/yonetim/interface.ts';
import {
  PALETTE_LABELS,
  PALETTE_SWATCHES,
  PALETTES,
  type Palette,
  THEME_LABELS,
  THEMES,
} from '#shared/yonetim/interface/appearance.ts';
import { ChoiceList } from './choice-list.tsx';
import { AyarlarKart } from './settings-card.tsx';

/**
 * Builds the pair of callbacks that both mutations share; only the success text differs.
 */
const saved = (message: string) => ({ onSuccess: () => notifySuccess(message), onError: notifyError });

/**
 * After a choice the marked item changes when the parent passes new settings, so a failed save
 * leaves the old one marked.
 */
export function AppearanceCard({ settings }: { settings: UiSettings }) {
  const updateTheme = useApiMutation('settings.updateTheme', saved('Tema tercihi kaydedildi.'));
  const updatePalette = useApiMutation('settings.updatePalette', saved('Renk paleti tercihi kaydedildi.'));
  return (
    <AyarlarKart
      title="Görünüm"
      description="Açık, koyu veya sistem temasını ve renk paletini seçin; tercihler yalnız sizin kullanıcınız için saklanır."
      helpTopic="yonetim-ayarlar--gorunum-ve-renk-paleti"
    >
      <ChoiceList
        label="Tema"
        choices={THEMES.map((theme) => ({ value: theme, label: THEME_LABELS[theme] }))}
        value={settings.theme}
        onChange={(theme) => updateTheme.mutate({ theme })}
      />
      <div className="grid gap-2">
        <h3 className="font-medium text-sm">Renk paleti</h3>
        <ChoiceList
          label="Renk paleti"
          choices={PALETTES.map((palette) => ({
            value: palette,
            label: (
              <>
                <Swatch palette={palette} />
                {PALETTE_LABELS[palette]}
              </>
            ),
          }))}
          value={settings.palette}
          onChange={(palette) => updatePalette.mutate({ palette })}
        />
        <p className="text-muted text-xs">
          Renk paleti yalnız ekranda uygulanır; raporlar kurum rengini kullanır.
        </p>
      </div>
    </AyarlarKart>
  );
}

/**
 * Returns one dot per colour, without a wrapper, so the dots line up beside the palette's name in
 * the choice label. The colour serves as the key, so a palette must not list the same colour
 * twice. The dots are hidden from assistive technology because the name already says which palette
 * it is.
 */
function Swatch({ palette }: { palette: Palette }) {
  return PALETTE_SWATCHES[palette].map((color) => (
    <span key={color} aria-hidden className="size-3 rounded-full" style={{ backgroundColor: color }} />
  ));
}
