// Signing in and out.

export const accountStrings = {
  youMustSignIn: 'Sign in to your Norvane Account to get started',
  signIn: 'Sign In',
  signOut: 'Sign Out',
  createNewAccount: 'Create a new account',
  waitingForSignInMessage: 'Waiting for sign-in from browser.',
  cancelSignIn: 'Cancel',
  account: 'Account',
  myAccount: 'My Account',
}
