/** Whether a region preference means the European Union. Anything else is processed worldwide. */
export const isEuRegion = (region: string) => /^(eu|eu-.*|europe.*)$/i.test(region.trim())
