// The named colours of the application's own screens; the style kit has its themes beside them.

export const palette = {
  warning: '#E86060',
  textInputWarning: '#ED2424',
  accentYellow: '#FFC82E',
  mediumGrayText: '#364347',
  menuButtonTransparentWhite: 'rgba(255, 255, 255, 0.3)',
  buttonBorderGray: '#3f4254',
  activeAccent: '#38D99B',
  blueGreenAccent: '#389dd9',
  scriptBubbleHighlight: '#38c7ad',
  scriptItemSelectionBackground: '#7663C6',
  scriptItemEditedBackground: 'rgba(0, 0, 0, 0.2)',
  fillerWordColor: '#FF3DB1',
  mainVoxBgLight: '#676E87',
  mainVoxBgDark: '#464C61',
  modalDarkBackground: '#232630',
  accentPurple: '#7666c3',
  mainWindowBackground: '#464C61',
  actionPurple: '#a876f8',
  volumeLevelGreen: '#217C59',
  volumeKeyframeOutlineGreen: '#2CA476',
  accentGreen: '#00dd95',
  kelvistaLightGreenText: '#98c920',
  recordingButton: '#ff6262',
  recordingOutline: '#d93838',
  speechBubbleBackground: '#4b4f5c',
  shaders: {
    primaryDark: 'rgba(0, 0, 0, 0.6)',
    textDark: 'rgba(255, 255, 255, 0.4)',
  },
  nonTranscribedTooltipButton: {
    outerBorder: '#4b4f5c',
    buttonBackground: '#42444F',
    buttonBackgroundHover: '#61636D',
  },
  createPanel: {
    backgroundDark: '#5c647b',
    speedSlider: {
      start: '#16A0E0',
      end: '#16C1DE',
    },
    applyToEntireProjectToggle: {
      start: '#FFC82E',
      end: '#FFD767',
    },
    avatarBackground: {
      solid: '#DEE0E6',
    },
    avatarNameBackground: {
      backgroundColor: '#2f323e',
    },
    voiceItem: {
      backgroundColor: '#2f323e',
      detailsTextColor: '#A3A3A3',
      featuredTagColor: 'rgba(141, 118, 248, 0.25)',
    },
    filterPanel: {
      backgroundColor: '#2f323e',
      checkBox: {
        borderColor: 'rgba(255, 255, 255, 0.6)',
        backgroundColor: 'rgba(0, 0, 0, 0.4)',
        checkColor: 'rgba(0, 0, 0, 0.7)',
      },
    },
    multicolorGradient: {
      first: '#42ca9e',
      second: '#4cccce',
      third: '#7b57b6',
    },
    sectionHeadingStickyBackground: 'rgba(91, 98, 126, 0.95)',
    avatarRegenerateOverlay: 'rgba(114, 123, 151, .9)',
    actorPreviewErrorOverlay: 'rgba(62, 67, 82, .8)',
    providerListWarningBackground: 'rgba(0, 0, 0, 0.20)',
    generateAudioVoiceOptionsEditor: {
      speakerBoostToggle: {
        start: '#FFC82E',
        end: '#FFD767',
      },
      numericSliderBlue: {
        start: '#16a0e0',
        end: '#16c1de',
      },
      numericSliderOrange: {
        start: '#ff822e',
        end: '#ffc82e',
      },
      numericSliderViolet: {
        start: '#e11b87',
        end: '#e11bca',
      },
      numericSliderYellow: {
        start: '#ffcc2e',
        end: '#fff92e',
      },
      numericSliderGreen: {
        start: '#1de448',
        end: '#1de48b',
      },
      tooltipBackground: 'rgba(0, 0, 0, 0.85)',
    },
  },
}
