/** "ADA · Ada Tekstil A.Ş." */
export const companyLabel = ({ code, name }: { code: string; name: string }): string => `${code} · ${name}`;
