/** Finds the language in which most was said. The latest result alone may be one foreign word at the end. */
export function createLanguageCount() {
  const amounts = new Map<string, number>()
  return {
    /** Provisional results have the amount 0, so they only matter until there is a final one. */
    add(language: string | null | undefined, amount: number): void {
      if (language) amounts.set(language, (amounts.get(language) ?? 0) + amount)
    },
    main(): string | null {
      const [main] = [...amounts].sort(([, one], [, other]) => other - one)
      return main?.[0] ?? null
    },
  }
}
