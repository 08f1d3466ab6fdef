/*
 * Defines the calls for the brand, the report defaults and the report templates. Text limits and
 * the color format are set once and shared by the brand and the template layouts, so both accept
 * the same values. Option sets build on each other: a common one for writing is extended with a
 * permission for brand changes and with a permission and module for report changes. A template can
 * be previewed from its layout alone, before it is saved.
 */
import { z } from 'zod';
import { LOGO_POSITIONS, LONGEST_SIGNER } from '../../rapor/appearance.ts';
import { REPORT_FORMATS } from '../../rapor/formats.ts';
import { REPORT_FILE_NAME_PATTERNS } from '../../rapor/settings.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, reasonSchema, recordMetaSchema, versionSchema } from '../fields.ts';
import { reportCodeSchema } from '../report-params.ts';

/**
 * Has no permission of its own; branding and editing each add theirs.
 */
const writing = {
  audit: true,
  periodExempt: 'Raporların görünümü hiçbir ayın kaydını değiştirmez.',
} as const;
const OK = z.object({ ok: z.literal(true) });

/**
 * Trims before measuring, so surrounding spaces do not count towards the limit. An empty string
 * passes, which lets headers, footers and signers stay blank.
 */
const text = (most: number) => z.string().trim().max(most, `En fazla ${most} karakter yazılabilir.`);
/**
 * Needs all six digits in either case: #0F2A47 and #0f2a47 pass, #fff does not. The case is kept
 * as typed, so compare colors without regard to it.
 */
const colorSchema = z.string().regex(/^#[0-9a-f]{6}$/i, 'Rengi #0F2A47 biçiminde yazın.');
const headerSchema = text(120);
const footerSchema = text(300);

export const settingsGetLogo = defineProcedure({
  name: 'settings.getLogo',
  description: 'Kurulumun logosunu verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ dataUrl: nullableText }),
  permission: 'read',
});

/** The brand stands in every user's window and on every report. */
const branding = { ...writing, permission: 'manageUsers' } as const;

export const settingsUpdateBrand = defineProcedure({
  name: 'settings.updateBrand',
  description: 'Pencerede ve raporlarda görünen marka adını, rengini ve rapor alt bilgisini kaydeder.',
  input: z.object({ name: headerSchema, color: colorSchema, footer: footerSchema }),
  output: OK,
  ...branding,
});

/**
 * The input is empty because the picture is chosen during the call. A cancelled choice returns
 * "iptal" instead of failing.
 */
export const settingsUploadLogo = defineProcedure({
  name: 'settings.uploadLogo',
  description: 'Seçilen PNG ya da JPEG resmini marka logosu yapar.',
  input: z.object({}),
  output: z.object({ status: z.enum(['ok', 'iptal']) }),
  ...branding,
});

export const settingsRemoveLogo = defineProcedure({
  name: 'settings.removeLogo',
  description: 'Marka logosunu kaldırır.',
  input: z.object({}),
  output: OK,
  ...branding,
});

const signer = text(LONGEST_SIGNER);
/**
 * Serves as input and output alike, so what was read can be changed and sent back. No field is
 * optional: a save must send the whole object. A folder is either a non-empty path or null, never
 * an empty string.
 */
const reportSettingsSchema = z.object({
  excelFormulas: z.boolean(),
  defaultFormat: z.enum(REPORT_FORMATS),
  fileNamePattern: z.enum(REPORT_FILE_NAME_PATTERNS),
  defaultFolder: z.string().min(1).max(1000).nullable(),
  signatureBlock: z.object({ show: z.boolean(), preparedBy: signer, reviewedBy: signer, approvedBy: signer }),
});

export const raporSettingsGet = defineProcedure({
  name: 'rapor.settingsGet',
  description: 'Rapor varsayılanlarını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: reportSettingsSchema,
  permission: 'read',
  module: 'rapor',
});

/**
 * Calls that spread this get the edit permission unless they state another one after it.
 */
const editing = { ...writing, permission: 'edit', module: 'rapor' } as const;

/**
 * Returns the stored settings in the same shape, so the caller can replace its copy with the
 * answer.
 */
export const raporSettingsSave = defineProcedure({
  name: 'rapor.settingsSave',
  description:
    'Rapor biçimi, dosya adı, kayıt klasörü, Excel formülü ve imza alanı varsayılanlarını bütün kullanıcılar için kaydeder.',
  input: reportSettingsSchema,
  output: reportSettingsSchema,
  ...editing,
});

/**
 * Only returns the chosen folder, or null; to keep it, the caller must pass it to
 * raporSettingsSave as defaultFolder.
 */
export const raporPickFolder = defineProcedure({
  name: 'rapor.pickFolder',
  description: 'Raporların kaydedileceği klasörü seçtirir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ folder: nullableText }),
  permission: 'read',
  module: 'rapor',
});

/**
 * Leaving color out is different from copying the brand color into it: a copied value would stay
 * behind when the brand changes.
 */
const layoutSchema = z.object({
  headerText: headerSchema,
  logoPosition: z.enum(LOGO_POSITIONS),
  /** Left out: the brand's. */
  color: colorSchema.optional(),
  footerText: footerSchema,
});

const templateStatusSchema = z.enum(['aktif', 'arsiv']);
/**
 * The program's own template and the saved ones share this shape and are told apart by builtin.
 */
const templateSchema = recordMetaSchema.extend({
  id: z.string(),
  name: z.string(),
  moduleId: z.string(),
  reportCode: z.string(),
  layout: layoutSchema,
  isDefault: z.boolean(),
  builtin: z.boolean(),
  status: templateStatusSchema,
});
export type ReportTemplate = z.output<typeof templateSchema>;

export const raporTemplateList = defineProcedure({
  name: 'rapor.templateList',
  description: 'Programın kendi şablonunu ve kayıtlı rapor şablonlarını listeler.',
  input: z.object({ includeArchived: z.boolean().default(false) }),
  output: z.array(templateSchema),
  permission: 'read',
  module: 'rapor',
});

/**
 * One call both adds and corrects, which is why id and version are optional; a correction needs
 * them to name the record. The name is trimmed before min(1) is tested, so a name of spaces is
 * refused although headerSchema alone would accept it.
 */
export const raporTemplateSave = defineProcedure({
  name: 'rapor.templateSave',
  description:
    'Rapor şablonu ekler ya da düzeltir. Varsayılan yapılan şablon, aynı raporun önceki varsayılanının yerini alır.',
  input: z.object({
    id: idSchema.optional(),
    version: versionSchema.optional(),
    name: headerSchema.min(1, 'Şablona bir ad verin.'),
    reportCode: reportCodeSchema,
    layout: layoutSchema,
    isDefault: z.boolean(),
  }),
  output: templateSchema,
  ...editing,
});

/**
 * The permission must stand after the spread of editing. In the other order "edit" would replace
 * "delete", and anyone allowed to edit could archive templates.
 */
export const raporTemplateStatus = defineProcedure({
  name: 'rapor.templateStatus',
  description:
    'Şablonu arşive alır ya da yeniden etkinleştirir. Arşive alınan şablon varsayılan olmaktan çıkar.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    status: templateStatusSchema,
    reason: reasonSchema,
  }),
  output: templateSchema,
  ...editing,
  permission: 'delete',
});

/**
 * Takes the layout itself and no id, so unsaved changes can be tried out.
 */
export const raporTemplatePreview = defineProcedure({
  name: 'rapor.templatePreview',
  description: 'Kaydedilmemiş bir şablonla örnek PDF üretip açar. Hiçbir kaydı değiştirmez.',
  input: z.object({ layout: layoutSchema }),
  output: OK,
  permission: 'read',
  module: 'rapor',
});

export const appearanceContracts = [
  settingsGetLogo,
  settingsUpdateBrand,
  settingsUploadLogo,
  settingsRemoveLogo,
  raporSettingsGet,
  raporSettingsSave,
  raporPickFolder,
  raporTemplateList,
  raporTemplateSave,
  raporTemplateStatus,
  raporTemplatePreview,
] as const;
