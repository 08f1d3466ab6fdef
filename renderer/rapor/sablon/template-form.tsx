/*
 * Creates, edits or copies a report template in a drawer. The draft is flattened once into a form
 * state; on save or preview the layout is put together again from that state. Whether a template
 * uses the brand colour is not stored as a flag but follows from its layout having no colour, so
 * the two conversions must stay each other's inverse.
 */
import { useState } from 'react';
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { CheckField, TextAreaField, TextField } from '#kit/fields/controlled-fields.tsx';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { useOwnClose } from '#kit/form/in-sight.ts';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { useFieldIssues } from '#kit/messages/use-field-issues.ts';
import { Button } from '#kit/primitives/button.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { ReportTemplate } from '#shared/contracts/rapor/appearance.ts';
import { DEFAULT_TEMPLATE_LAYOUT, LOGO_POSITION_LABELS, LOGO_POSITIONS } from '#shared/rapor/appearance.ts';
import { ALL_REPORTS_CODE, TABLE_REPORT_CODE } from '#shared/rapor/codes.ts';
import { DEFAULT_BRAND } from '#shared/settings/default-brand.ts';
import { ReportSelect } from '../fields/report-fields.tsx';
import { ColorField } from './color-field.tsx';

/**
 * Targets that are no single report. They come before the catalogue in the select here, and the
 * template list uses the same labels.
 */
export const GENERAL_TARGETS = [
  { value: ALL_REPORTS_CODE, label: 'Bütün raporlar' },
  { value: TABLE_REPORT_CODE, label: 'Ekran tabloları' },
];

/**
 * Covers three cases: no template starts a new one, a template with copy false is edited in place,
 * and one with copy true serves as the starting point for a new one.
 */
export interface TemplateDraft {
  /** null for a new one. */
  template: ReportTemplate | null;
  /**
   * True saves under a new identity; the source template is left as it is.
   */
  copy: boolean;
}

/**
 * Flattens a draft into form fields. Copying a default template named "Sade" gives "Sade (kopya)"
 * with isDefault false, so that a copy does not take over as default unless the user ticks the
 * box.
 */
function stateOf({ template, copy }: TemplateDraft, brandColor: string | null | undefined) {
  // The colour is split off because its absence has a meaning: the brand colour applies. The field
  // is still filled from the brand or the default, so there is a colour to start from when the
  // user unticks the box.
  const { color, ...layout } = template?.layout ?? DEFAULT_TEMPLATE_LAYOUT;
  return {
    ...layout,
    name: template ? template.name + (copy ? ' (kopya)' : '') : '',
    reportCode: template?.reportCode ?? ALL_REPORTS_CODE,
    useBrandColor: !color,
    color: color ?? brandColor ?? DEFAULT_BRAND.color,
    isDefault: !copy && (template?.isDefault ?? false),
  };
}

export function TemplateForm({ draft, onClose }: { draft: TemplateDraft; onClose(): void }) {
  const { data: settings } = useApiQuery('settings.get', {});
  const { data: reports = [] } = useApiQuery('rapor.catalog', {});
  // Computed once on mount, so a later refetch of the settings cannot overwrite what the user has
  // entered.
  const [start] = useState(() => stateOf(draft, settings?.brand.color));
  // Starts as the very same object as start. The dirty check compares identity, so the first edit
  // makes the form dirty, and typing the old value back does not undo that.
  const [state, setState] = useState(start);
  // Works on the latest state, so several changes in a row do not lose one another.
  const set = (change: Partial<typeof state>) => setState((last) => ({ ...last, ...change }));
  const { errorOf, clear, refuse } = useFieldIssues(
    'Şablon başka bir oturumda değişti. Listeyi yenileyip yeniden deneyin.',
  );
  // null for a copy too, which makes the save below send neither id nor version.
  const edited = draft.copy ? null : draft.template;
  const preview = useApiMutation('rapor.templatePreview', { onError: refuse });
  const close = useOwnClose(onClose);
  const save = useApiMutation('rapor.templateSave', {
    onError: refuse,
    onSuccess() {
      notifySuccess(edited ? 'Şablon güncellendi.' : 'Şablon kaydedildi.');
      close();
    },
  });
  // An error may be reported under the bare key, as for name, or under the layout, as for
  // "layout.headerText", because the request nests those fields. Looking up both lets one helper
  // serve all of them.
  const bound = (key: 'name' | 'reportCode' | 'headerText' | 'color' | 'footerText') => ({
    value: state[key],
    error: errorOf(key) ?? errorOf(`layout.${key}`),
    onChange: (value: string) => set({ [key]: value }),
  });

  // Whatever is not picked out here ends up in the layout, so a new form field that does not
  // belong there must be named in this list.
  const { name, reportCode, isDefault, useBrandColor, color, ...texts } = state;
  // Spreading false adds nothing, so with the brand colour in use the layout has no color key at
  // all. stateOf reads that back as useBrandColor.
  const layout = { ...texts, ...(!useBrandColor && { color }) };
  const submit = () => {
    clear();
    // The version goes along with the id of an edited template; both are undefined for a new one.
    save.mutate({ id: edited?.id, version: edited?.version, name, reportCode, layout, isDefault });
  };
  return (
    <FormDrawer
      open
      onOpenChange={onClose}
      title={edited ? 'Şablonu düzenle' : 'Yeni şablon'}
      description="Boş bıraktığınız alanlar markadan alınır."
      onSubmit={submit}
      submitting={save.isPending}
      dirty={state !== start}
      footerExtra={
        <Button variant="outline" disabled={preview.isPending} onClick={() => preview.mutate({ layout })}>
          {preview.isPending ? 'Hazırlanıyor…' : 'Önizle'}
        </Button>
      }
    >
      <TextField label="Şablon adı" required {...bound('name')} />
      <ReportSelect
        label="Uygulanacağı rapor"
        first={GENERAL_TARGETS}
        reports={reports}
        {...bound('reportCode')}
      />
      <TextField label="Başlık metni" hint="Marka adının yerine yazılır." {...bound('headerText')} />
      <ChoiceField
        label="Logo konumu"
        values={LOGO_POSITIONS}
        labels={LOGO_POSITION_LABELS}
        value={state.logoPosition}
        onChange={(logoPosition) => set({ logoPosition })}
      />
      <CheckField
        label="Marka rengini kullan"
        checked={useBrandColor}
        onChange={(checked) => set({ useBrandColor: checked })}
      />
      {!useBrandColor && <ColorField label="Renk" {...bound('color')} />}
      <TextAreaField label="Alt bilgi metni" rows={2} {...bound('footerText')} />
      <CheckField
        label="Varsayılan şablon olsun"
        hint={
          errorOf('isDefault') ?? 'Başka şablon seçilmedikçe bu kullanılır; önceki varsayılanın yerini alır.'
        }
        checked={isDefault}
        onChange={(checked) => set({ isDefault: checked })}
      />
    </FormDrawer>
  );
}
