// The find pane and its menu items.

export const findStrings = {
  find: {
    editMenuContainer: 'Find',
    findEditMenuOption: 'Find…',
    findAndReplaceEditMenuOption: 'Find and Replace…',
    findInputPlaceholder: 'Find',
    replaceInputPlaceholder: 'Replace',
    doneButtonText: 'Done',
    replaceButtonText: 'Replace',
    replaceAllButtonText: 'All',
    findDropDownOption: 'Find',
    findAndReplaceDropDownOption: 'Find & Replace',
    findHesitationsDropDownOption: 'Find Hesitations',
    findPausesDropDownOption: 'Find Pauses',
    findRepeatsDropDownOptions: 'Find Repeats',
    autoPreviewDropDownOption: 'Automatically Preview',
    clearEntry: 'Clear Entry',
    close: 'Close Find Pane',
    previous: 'Jump to Previous',
    next: 'Jump to Next',
    replaceAllHint: 'Replace All Instances',
    replaceCurrentHint: 'Replace Current Selection',
    // Both numbers are printed as given, so the caller passes a position that already counts from
    // one: 3 and 12 give "3 of 12", while a zero-based index would show the first hit as "0 of
    // 12".
    currentSearchIndex: (current: number, total: number) => `${current} of ${total}`,
    // The first argument may be text as well as a number, so a result such as "3 of 12" fits in:
    // with the label "pauses" it gives "3 of 12 pauses found". The label is not adjusted to the
    // count, so singular or plural is the caller's choice.
    disfluencySearch: (indexText: number | string, label: string) => `${indexText} ${label} found`,
  },
}
