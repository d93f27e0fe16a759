export function CheckMark() {
  return (
    <svg width={12} height={10} viewBox="0 0 12 10" aria-hidden={true}>
      <path
        d="M1.2 5.2 4.4 8.4 10.8 1.6"
        fill="none"
        stroke="currentColor"
        strokeWidth={1.8}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}

export function FlyoutArrow() {
  return (
    <svg width={6} height={10} viewBox="0 0 6 10" aria-hidden={true}>
      <path
        d="m1 1 4 4-4 4"
        fill="none"
        stroke="currentColor"
        strokeWidth={1.6}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}

export function UpAndDownCaret() {
  return (
    <svg width={8} height={14} viewBox="0 0 8 14" aria-hidden={true}>
      <path
        d="m1 5 3-3.5L7 5M1 9l3 3.5L7 9"
        fill="none"
        stroke="currentColor"
        strokeWidth={1.5}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}
