/** Each face is drawn one weight lighter than its name says: text that a screen marks regular is light. */
export const fontFamilyProximaRegular = 'Proxima-Nova-Light'
export const fontFamilyProximaSemibold = 'Proxima-Nova-Regular'
export const fontFamilyProximaBold = 'Proxima-Nova-Semibold'
