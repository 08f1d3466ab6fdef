// Legal parameters that the summaries of single-entry books read.

/** Income tax that the client keeps back from a self-employed person's fee (GVK md. 94/2). */
export const FREELANCE_WITHHOLDING_RATE_CODE = 'STOPAJ_SERBEST_MESLEK_ORANI';
export const PROVISIONAL_PERIOD_COUNT_CODE = 'GECICI_VERGI_DONEM_SAYISI';
/** The first bracket of income tax is also the rate of provisional tax (GVK mük. md. 120). */
export const GV_TARIFE_ORAN_1 = 'GV_TARIFE_ORAN_1';
/** An association's business pays corporate tax, in advance, too (KVK md. 32). */
export const CORPORATE_TAX_RATE_CODE = 'KV_ORANI';
/** How much of a passenger car's running costs may be deducted (GVK md. 40/5 and 68/5). */
export const PASSENGER_CAR_COSTS_CODE = 'BINEK_GIDER_INDIRIM_ORANI';
/** How much of a passenger car's monthly rent may be deducted (GVK md. 40/1 and 68/5). */
export const PASSENGER_CAR_RENT_CODE = 'BINEK_AYLIK_KIRA_HADDI';
/** What costs more and lasts is depreciated (VUK md. 313). */
export const DIRECT_EXPENSE_LIMIT_CODE = 'VUK_DOGRUDAN_GIDER_SINIRI';
/** What a young owner's profit of the first three years is exempt of (GVK mük. md. 20). */
export const YOUNG_OWNER_EXEMPTION_CODE = 'GV_GENC_GIRISIMCI_ISTISNASI';
