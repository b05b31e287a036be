/** What is used of it: the package itself is missing where none of its binaries fits. */
declare module 'koffi' {
  type Type = { readonly size: number }
  type Done = (error: Error | null, result: number) => void
  export function load(library: string): {
    func(
      convention: '__stdcall',
      name: string,
      result: string,
      parameters: (string | Type)[],
    ): { async: (...args: [...values: unknown[], done: Done]) => void }
  }
  export function struct(members: Record<string, string>): Type
  export function pointer(type: Type): Type
  export function decode(memory: Uint8Array, offset: number, type: Type): unknown
}
