/**
 * For text that is drawn by a script; style sheets name the faces themselves. Each is one weight lighter than its name
 * here says: text that is marked regular is light.
 */
export const fontFamilyProximaRegular = 'Proxima-Nova-Light'
export const fontFamilyProximaSemibold = 'Proxima-Nova-Regular'
export const fontFamilyProximaBold = 'Proxima-Nova-Semibold'
