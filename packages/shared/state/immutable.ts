/** The type with every record and list in it readonly, for values that are shared by reference. */
export type Immutable<T> = T extends object ? { readonly [Key in keyof T]: Immutable<T[Key]> } : T
