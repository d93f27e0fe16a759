/*
 * Walks the element tree that EffectSwitch returns for each effect id, without rendering it, and
 * checks the controls found there against the engine's parameters, the control texts and the
 * effect presets. Both tests rest on findControls, which knows a control by its parameterName
 * prop.
 */
import { Children, isValidElement, type ReactElement, type ReactNode } from 'react'
import { expect, test } from 'vitest'
import { effects } from '../../../../engine/effects'
import { parametersOf } from '../../../../engine/project/effects/effectParameters'
import { getEffectConstant } from '../../../effects/effectParameterConstants'
import { effectPresets } from '../../../effects/effectPresets'
import { getControlTexts } from '../controls/ControlLabel'
import { DropdownControl } from '../controls/DropdownControl'
import { ToggleSwitchControl } from '../controls/ToggleSwitchControl'
import { EffectSwitch } from './EffectSwitch'

type Control = ReactElement<{ parameterName: string }>

/**
 * Follows only the children in props, so a control that a component creates in its own render
 * stays unseen. Fragments and wrapping tiles are no obstacle, as their controls are passed to them
 * as children.
 */
const findControls = (node: ReactNode): Control[] =>
  Children.toArray(node).flatMap(child => {
    if (!isValidElement<{ parameterName?: string; children?: ReactNode }>(child)) return []
    return child.props.parameterName ? [child as Control] : findControls(child.props.children)
  })

// The compiler doesn't know which parameters an editor shows, and a control that lacks a text takes the page down.
test.each(Object.values(effects))('each control of %s fits its parameter and finds its texts', effectId => {
  const controls = findControls(EffectSwitch({ name: effectId }))
  // An empty list would skip the loop below and let the test pass without checking anything.
  expect(controls).not.toHaveLength(0)
  for (const { type, props } of controls) {
    const { parameterName } = props
    const stepCount = parametersOf(effectId).find(({ name }) => name === parameterName)?.stepCount
    expect(getControlTexts(effectId, parameterName).label).toBeTruthy()
    if (type === DropdownControl) {
      // A range of n steps has n + 1 positions, so a dropdown over 3 steps needs four options. A
      // toggle must have exactly one step, and a dial none.
      expect(getEffectConstant(effectId, parameterName, 'options')).toHaveLength(stepCount! + 1)
    } else expect(stepCount, parameterName).toBe(type === ToggleSwitchControl ? 1 : 0)
  }
})

test.each(Object.entries(effectPresets))(
  'the presets of %s set each of its controls',
  (effectId, presets) => {
    const names = findControls(EffectSwitch({ name: effectId })).map(({ props }) => props.parameterName)
    // A control that they leave out can't be reset, and turning it doesn't count as a change of the preset.
    for (const { name, values } of presets)
      expect(Object.keys(values), name).toEqual(expect.arrayContaining(names))
  },
)
