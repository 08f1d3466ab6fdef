export const LOGO_POSITIONS = ['sol', 'sag', 'yok'] as const;
export type LogoPosition = (typeof LOGO_POSITIONS)[number];

export const LOGO_POSITION_LABELS: Readonly<Record<LogoPosition, string>> = {
  sol: 'Solda',
  sag: 'Sağda',
  yok: 'Logo yok',
};

/** What a template says about the look of a report; what it leaves empty comes from the brand. */
export interface TemplateLayout {
  headerText: string;
  logoPosition: LogoPosition;
  color?: string;
  footerText: string;
}

export const DEFAULT_TEMPLATE_LAYOUT: TemplateLayout = {
  headerText: '',
  logoPosition: 'sol',
  footerText: '',
};

/** The template that is not stored and lays out a report for which there is no other. */
export const BUILTIN_TEMPLATE_ID = 'varsayilan';

/** The firm that issues the reports. */
export interface ReportBrand {
  name: string;
  color: string;
  footer: string;
  logo: { data: Uint8Array; format: 'png' | 'jpeg' } | null;
  /** A logo is stored in a format that reports can't show. */
  logoUnsupported: boolean;
}

export const REPORT_SIGNATURE_ROLES = ['preparedBy', 'reviewedBy', 'approvedBy'] as const;
export type ReportSignatureRole = (typeof REPORT_SIGNATURE_ROLES)[number];

export const REPORT_SIGNATURE_ROLE_LABELS: Readonly<Record<ReportSignatureRole, string>> = {
  preparedBy: 'Hazırlayan',
  reviewedBy: 'Kontrol eden',
  approvedBy: 'Onaylayan',
};

/** Whether a report ends with places to sign, and the names below them; a name that nobody entered is empty. */
export interface ReportSignature extends Record<ReportSignatureRole, string> {
  show: boolean;
}

export const DEFAULT_REPORT_SIGNATURE: ReportSignature = {
  show: false,
  preparedBy: '',
  reviewedBy: '',
  approvedBy: '',
};

/** A name fits below its place to sign. */
export const LONGEST_SIGNER = 80;
