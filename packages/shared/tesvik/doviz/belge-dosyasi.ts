/** The files in which a signed document may come, by their extension. */
export const DD_BELGE_UZANTILARI = ['pdf', 'jpg', 'jpeg', 'png', 'docx', 'doc', 'xlsx', 'xls'] as const;
export type DdBelgeUzantisi = (typeof DD_BELGE_UZANTILARI)[number];

export const DD_BELGE_EN_COK_MB = 20;
