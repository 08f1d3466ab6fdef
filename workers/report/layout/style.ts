import type { LogoPosition, ReportBrand, TemplateLayout } from '#shared/rapor/appearance.ts';

export interface ReportStyle {
  headerName: string;
  /** "#0F2A47" */
  accent: string;
  logo: ReportBrand['logo'];
  logoPosition: LogoPosition;
  footerText: string;
}

/** One palette for all formats; it also has to read well on a black-and-white printer. */
export const COLORS = {
  text: '#16212C',
  muted: '#55636F',
  border: '#B9C3CD',
  headerFill: '#E7ECF1',
  totalFill: '#EEF1F5',
  zebra: '#F7F9FA',
  estimate: '#1F62B0',
  negative: '#B3261E',
  warning: {
    bilgi: { fill: '#EDF3FA', border: '#2A6DB8' },
    uyari: { fill: '#FCF4E4', border: '#B26A00' },
    kritik: { fill: '#FBECEB', border: '#B3261E' },
  },
} as const;

/** The mark of an estimate is larger than its amount and stands apart, or it reads as a minus; in font sizes. */
export const ESTIMATE_MARK_LOOK = { scale: 1.3, gap: 0.35 } as const;

/** A stored colour ends up inside markup and style sheets: anything but a plain one gives way to the text's. */
export const safeColor = (color: string): string => (/^#[0-9a-f]{6}$/i.test(color) ? color : COLORS.text);

/** Office files write colours without the sign. */
export const bareColor = (color: string): string => color.slice(1).toUpperCase();

/** What the template leaves empty comes from the brand. */
export const resolveStyle = (brand: ReportBrand, layout: TemplateLayout): ReportStyle => ({
  headerName: layout.headerText.trim() || brand.name,
  accent: safeColor(layout.color || brand.color),
  logo: brand.logo,
  logoPosition: layout.logoPosition,
  footerText: layout.footerText.trim() || brand.footer,
});

export const shownLogo = ({ logo, logoPosition }: ReportStyle): ReportStyle['logo'] =>
  logoPosition === 'yok' ? null : logo;
