// The editor in small, one thing at a time. Each is the inside of a drawing of 316 by 132.
import type { ReactNode } from 'react'
import { palette } from '../../resources/palette'

const { activeAccent: green, accentYellow: yellow, fillerWordColor: pink, recordingButton: red } = palette
const purple = palette.scriptItemSelectionBackground
const dark = 'rgba(0, 0, 0, 0.3)'

type Box = { x?: number; y?: number; width?: number; height?: number }

const Card = ({ x = 24, y = 44, width = 268, height = 44, fill = dark }: Box & { fill?: string }) => (
  <rect x={x} y={y} width={width} height={height} rx={Math.min(10, height / 3)} fill={fill} />
)

const Words = ({ x = 158, y = 72, children }: Box & { children: ReactNode }) => (
  <text x={x} y={y} fill="white" textAnchor="middle">
    {children}
  </text>
)

const Bubble = ({ y = 44, children }: Box & { children: ReactNode }) => (
  <>
    <Card y={y} />
    <Words y={y + 28}>{children}</Words>
  </>
)

const Line = ({ d, color = 'white', width = 2 }: { d: string; color?: string; width?: number }) => (
  <path d={d} fill="none" stroke={color} strokeWidth={width} strokeLinecap="round" strokeLinejoin="round" />
)

/** Bars around the line `y`, which swell and fade as words do. */
function Wave({ x = 28, y = 94, width = 260, height = 40, color = green }: Box & { color?: string }) {
  const bars = Array.from({ length: Math.floor(width / 5) + 1 }, (_, i) => {
    const half = (height / 2) * Math.abs(Math.sin(i * 0.24) * (0.65 + 0.35 * Math.sin(i * 1.9)))
    return `M${x + i * 5} ${(y - half).toFixed(1)}v${(2 * half).toFixed(1)}`
  })
  return <Line d={bars.join('')} color={color} width={2.5} />
}

const Caret = () => <tspan fill={yellow}>|</tspan>
const Pointer = ({ x = 0, y = 0 }: Box) => (
  <path d={`M${x} ${y}v20l5-5 4 9 4-2-4-8h7z`} fill="white" stroke={dark} />
)
const Spark = ({ x = 0, y = 0 }: Box) => (
  <path d={`M${x} ${y - 14}q2 12 14 14-12 2-14 14-2-12-14-14 12-2 14-14`} fill={yellow} />
)

const Person = ({ x = 158, y = 108 }: Box) => (
  <g fill={yellow}>
    <circle cx={x} cy={y - 48} r={15} />
    <path d={`M${x - 30} ${y}a30 28 0 0 1 60 0z`} />
  </g>
)

const Dial = ({ x = 0, turn }: Box & { turn: number }) => (
  <g transform={`translate(${x} 68)`}>
    <Line d="M-21 21A30 30 0 1 1 21 21" color={green} width={3} />
    <circle r={22} fill={dark} />
    <g transform={`rotate(${turn})`}>
      <Line d="M0-8v-10" width={3} />
    </g>
  </g>
)

export const Tips = () => (
  <>
    <circle cx={78} cy={62} r={22} fill={dark} />
    <text x={78} y={72} fill={yellow} fontSize={28} textAnchor="middle">
      ?
    </text>
    <Pointer x={90} y={72} />
    <Card x={126} y={30} width={140} height={72} fill="white" />
    <Line d="M142 50h56" color={palette.mediumGrayText} width={6} />
    <Line d="M142 68h108M142 82h80" color={palette.mainVoxBgLight} width={4} />
  </>
)

export const FillerWords = () => (
  <Bubble>
    So, <tspan fill={pink}>um</tspan>, this is <tspan fill={pink}>uh</tspan> my story.
  </Bubble>
)

export const RepeatedWords = () => (
  <Bubble>
    <tspan fill={pink}>Today is</tspan> today is a great day.
  </Bubble>
)

export const Undelete = () => (
  <>
    <Card y={58} />
    <Words x={98} y={86}>
      Nothing is
    </Words>
    <Words x={218} y={86}>
      lost for good.
    </Words>
    <Line d="M152 64v32" color={green} />
    <Line d="M144 28h12a7 7 0 0 1 0 14h-6M149 23l-5 5 5 5" color={green} />
  </>
)

export const Translation = () => (
  <>
    <Bubble y={12}>Welcome to our course.</Bubble>
    <Line d="m151 62 7 7 7-7" color={yellow} />
    <Bubble y={76}>Bienvenidos al curso.</Bubble>
  </>
)

export const FileDrop = () => (
  <>
    <rect
      x={58}
      y={20}
      width={200}
      height={92}
      rx={12}
      fill="none"
      stroke="white"
      strokeDasharray="6 5"
      opacity={0.6}
    />
    <path d="M132 34h36l16 16v48h-52z" fill={palette.modalDarkBackground} />
    <Wave x={140} y={72} width={35} height={28} />
    <Pointer x={180} y={84} />
  </>
)

export const Typing = () => (
  <Bubble>
    Welcome to our cou
    <Caret />
  </Bubble>
)

export const Paragraphs = () => (
  <>
    <Card y={12} height={64} />
    <Words y={38}>One paragraph. ↵</Words>
    <Words y={62}>And another. ↵ ↵</Words>
    <Card y={84} height={36} />
    <Words y={108}>
      A new section
      <Caret />
    </Words>
  </>
)

export const EditedSpeech = () => (
  <>
    <Bubble y={16}>
      It takes <tspan fill={yellow}>five</tspan>
      <Caret /> minutes.
    </Bubble>
    <Wave width={100} />
    <Wave x={133} width={60} color={yellow} />
    <Wave x={198} width={90} />
  </>
)

export const WrittenScript = () => (
  <>
    <Spark x={52} y={66} />
    <Card x={88} y={24} width={200} height={84} />
    <Line d="M106 46h164M106 66h150M106 86h90" width={5} color={palette.menuButtonTransparentWhite} />
  </>
)

export const SpokenScript = () => (
  <>
    <Bubble y={16}>Let a voice read this.</Bubble>
    <Spark x={42} y={94} />
    <Wave x={73} width={215} />
  </>
)

export const Presenter = () => (
  <>
    <Card x={40} y={22} width={120} height={86} />
    <Person x={100} />
    <Wave x={180} y={66} width={100} />
  </>
)

export const SceneBar = () => (
  <>
    {[24, 117, 210].map((x, index) => (
      <g key={x}>
        <Card x={x} y={38} width={82} height={56} fill={index === 1 ? purple : dark} />
        <Words x={x + 41}>{index + 1}</Words>
      </g>
    ))}
  </>
)

export const Waveform = () => (
  <>
    {['See', 'every', 'word', 'you say'].map((word, index) => (
      <g key={word} fontSize={14}>
        <Card x={28 + index * 65} y={18} width={63} height={26} fill={index === 2 ? purple : dark} />
        <Words x={60 + index * 65} y={36}>
          {word}
        </Words>
      </g>
    ))}
    <Wave y={86} height={60} />
    <Line d="M158 52v68" color={yellow} />
  </>
)

export const Recording = () => (
  <>
    <Bubble y={16}>Words appear as you speak</Bubble>
    <circle cx={44} cy={94} r={14} fill={red} />
    <Wave x={73} width={195} color={red} />
  </>
)

export const Loop = () => (
  <>
    <Card x={93} y={52} width={130} height={64} fill={purple} />
    <Wave y={84} height={48} />
    <Line d="M216 42q0-20-20-20h-76q-20 0-20 20m-6-7 6 7 6-7" color={yellow} />
  </>
)

export const Preview = () => (
  <>
    <Card x={98} y={8} width={120} height={76} />
    <Person y={84} />
    <Words y={113}>The picture follows your cuts.</Words>
  </>
)

export const Dials = () => (
  <>
    <Dial x={68} turn={-60} />
    <Dial x={158} turn={20} />
    <Dial x={248} turn={100} />
  </>
)

export const PlugIn = () => (
  <>
    <Dial x={80} turn={40} />
    <Line d="M136 66h20m-10-10v20" />
    <Card x={186} y={38} width={84} height={56} fill={purple} />
    <Words x={228}>VST3</Words>
  </>
)

export const EffectSwitch = () => (
  <>
    <rect x={32} y={51} width={56} height={30} rx={15} fill={yellow} />
    <circle cx={73} cy={66} r={11} fill="white" />
    <Wave x={113} y={66} width={175} height={56} />
  </>
)
