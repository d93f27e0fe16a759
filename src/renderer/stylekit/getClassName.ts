/** A component's class names: "modal-title" for the base "modal" and the extension "title". */
export function getClassName(baseClassName?: string, extendedName?: string, defaultClass?: string): string {
  if (!baseClassName) return defaultClass ?? ''
  const extended = extendedName ? `${baseClassName}-${extendedName}` : baseClassName
  return defaultClass ? `${extended} ${defaultClass}` : extended
}
